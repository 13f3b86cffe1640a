// Makes the help pages: each Markdown file becomes a web page, and the list of topics says on which page of the
// reference and at which heading a name is explained.
//
//     help_pages OUTPUT FILE.md...
#include <md4c-html.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <sstream>
#include <string>
#include <vector>

namespace {

using std::string;
using std::string_view;
using std::filesystem::path;

string read(const path& from) {
    std::ifstream file(from, std::ios::binary);
    if (!file) throw std::runtime_error("cannot read " + from.string());
    return {std::istreambuf_iterator<char>(file), {}};
}

string html_of(const string& markdown) {
    string html;
    const auto append = [](const char* text, unsigned size, void* to) { static_cast<string*>(to)->append(text, size); };
    if (md_html(markdown.data(), unsigned(markdown.size()), append, &html, MD_DIALECT_GITHUB, 0) != 0)
        throw std::runtime_error("the Markdown cannot be read");
    return html;
}

void replace_all(string& text, string_view what, string_view by) {
    for (std::size_t at = text.find(what); at != text.npos; at = text.find(what, at + by.size()))
        text.replace(at, what.size(), by);
}

string plain(string html) {
    for (std::size_t tag = html.find('<'); tag != html.npos; tag = html.find('<'))
        html.erase(tag, html.find('>') - tag + 1);
    for (const auto& [entity, sign] : {std::pair{"&lt;", "<"}, {"&gt;", ">"}, {"&quot;", "\""}, {"&amp;", "&"}})
        replace_all(html, entity, sign);
    return html;
}

// As links in the reference name it: small letters, and hyphens for blanks. A heading of symbols alone is named by
// them.
string anchor_of(const string& heading) {
    string anchor;
    for (const char c : plain(heading)) {
        if (c == ' ')
            anchor += '-';
        else if (std::isalnum(static_cast<unsigned char>(c)) || c == '-' || c == '_' || c < 0)
            anchor += char(std::tolower(c));
    }
    return anchor;
}

std::vector<string> names_in(string_view html) { // what stands between <code> and </code>
    constexpr string_view opening = "<code>", closing = "</code>";
    std::vector<string> names;
    for (std::size_t at = html.find(opening); at != html.npos; at = html.find(opening, at)) {
        at += opening.size();
        names.push_back(plain(string(html.substr(at, html.find(closing, at) - at))));
    }
    return names;
}

bool is_error_name(string_view name) { // several words in capitals
    return std::isupper(static_cast<unsigned char>(name[0])) && name.find(' ') != name.npos &&
           name.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ /-") == name.npos;
}

// A word that somebody may look up: the rows of tables begin with all kinds of code.
bool is_word(string_view name) {
    constexpr std::size_t shortest = 3;
    constexpr string_view signs = " .,'(){}[]<>=/\\|-\"←⌶$";
    if (is_error_name(name)) return true;
    return name.size() >= shortest && !std::isdigit(static_cast<unsigned char>(name[0])) &&
           std::none_of(name.begin(), name.end(), [&](char c) { return c > 0 && signs.find(c) != signs.npos; });
}

string anchor_of_row(string word) {
    std::replace(word.begin(), word.end(), ' ', '-');
    return word;
}

struct explanation {
    string word, place, title; // the title of its page
};
struct topics {
    std::vector<explanation> headings, rows; // what a heading explains goes first
};

// Gives each heading its anchor, and each row of a table that explains a word. Notes these words.
string with_anchors(string html, const string& page, topics& found) {
    const string title = plain(html.substr(0, html.find("</h1>")));
    string made, place = page;
    for (std::size_t at = 0; at < html.size();) {
        const std::size_t tag = html.find('<', at);
        made.append(html, at, tag - at);
        if (tag == html.npos) break;
        const bool is_heading = html[tag + 1] == 'h' && std::isdigit(static_cast<unsigned char>(html[tag + 2]));
        const bool begins_row = html.compare(tag, 8, "<tr>\n<td") == 0;
        const std::size_t end = is_heading   ? html.find("</h", tag)
                                : begins_row ? html.find("</td>", tag)
                                             : html.find('>', tag) + 1;
        string piece = html.substr(tag, end - tag);
        if (is_heading) {
            constexpr std::size_t opening = 4; // <h3>
            const string anchor = anchor_of(piece);
            place = page + '#' + anchor;
            for (const string& name : names_in(piece)) found.headings.push_back({name, place, title});
            piece = piece.substr(0, opening - 1) + " id=\"" + anchor + "\">" + piece.substr(opening);
        } else if (begins_row) {
            constexpr std::size_t opening = 3; // <tr
            std::vector<string> names = names_in(piece);
            std::erase_if(names, [](const string& name) { return !is_word(name); });
            for (const string& name : names) found.rows.push_back({name, page + '#' + anchor_of_row(names[0]), title});
            if (!names.empty()) piece.insert(opening, " id=\"" + anchor_of_row(names[0]) + '"');
        }
        made += piece;
        at = end;
    }
    return made;
}

string page_of(const string& title, const string& body) {
    return "<!DOCTYPE html>\n<html lang=\"en\">\n<meta charset=\"utf-8\">\n<title>" + title +
           "</title>\n<link rel=\"stylesheet\" href=\"pages.css\">\n<nav><a href=\"index.html\">All pages</a> "
           "<a href=\"a-z.html\">A to Z</a></nav>\n" +
           body + "</html>\n";
}

bool is_reference(const path& markdown) {
    return std::any_of(markdown.begin(), markdown.end(), [](const path& folder) { return folder == "reference"; });
}

string page_name(const path& markdown) {
    const string stem = markdown.stem().string();
    if (stem != "README") return stem + ".html";
    return is_reference(markdown) ? "index.html" : "readme.html";
}

// Links to other files lead to their pages; of those to files that have none only the text stays.
string with_links(const string& html, const path& markdown, const std::vector<path>& files) {
    constexpr string_view opening = "<a href=\"", closing = "</a>";
    string made;
    std::size_t at = 0;
    for (std::size_t link; (link = html.find(opening, at)) != html.npos;) {
        const std::size_t start = link + opening.size(), quote = html.find('"', start), end = html.find(closing, quote);
        const string target = html.substr(start, quote - start),
                     heading = target.substr(std::min(target.find('#'), target.size()));
        const path file =
            (markdown.parent_path() / target.substr(0, target.size() - heading.size())).lexically_normal();
        const auto page = std::find(files.begin(), files.end(), file);
        const bool is_outside = target.find("://") != target.npos, is_here = target == heading;
        made.append(html, at, link - at);
        const string text = html.substr(quote + 2, end - quote - 2);
        if (is_outside || is_here || page != files.end())
            made +=
                string(opening) + (page != files.end() ? page_name(*page) + heading : target) + "\">" + text + "</a>";
        else
            made += text;
        at = end + closing.size();
    }
    return made + html.substr(at);
}

// They all lie beside the pages.
string with_pictures(const string& html) {
    constexpr string_view source = "src=\"";
    string made;
    std::size_t at = 0;
    for (std::size_t picture; (picture = html.find(source, at)) != html.npos;) {
        const std::size_t start = picture + source.size(), quote = html.find('"', start);
        made.append(html, at, start - at) += path(html.substr(start, quote - start)).filename().string();
        at = quote;
    }
    return made + html.substr(at);
}

using glossary = std::map<string, std::vector<explanation>>; // by the word

string link_to(const explanation& one) { return "<a href=\"" + one.place + "\">" + one.title + "</a>"; }

// All words with all their pages, in the order of their letters.
string a_to_z(const glossary& words) {
    const auto first_letter = [](string_view word) {
        return std::find_if(word.begin(), word.end(), [](unsigned char c) { return std::isalpha(c) && c < 0x80; });
    };
    std::multimap<string, string> lines;
    for (const auto& [word, places] : words) {
        string letters(first_letter(word), string_view(word).end()),
            line = "<p id=\"" + anchor_of_row(word) + "\"><code>" + word + "</code>";
        std::transform(letters.begin(), letters.end(), letters.begin(), [](char c) { return char(std::tolower(c)); });
        for (const explanation& one : places) line += ' ' + link_to(one);
        lines.emplace(letters, line + "</p>\n");
    }
    string all = "<h1>A to Z</h1>\n", letter;
    for (const auto& [letters, line] : lines) {
        if (letters.substr(0, 1) != letter) {
            letter = letters.substr(0, 1);
            all += "<h2>" + string(1, char(std::toupper(letter[0]))) + "</h2>\n";
        }
        all += line;
    }
    return all;
}

void write(const path& to, const string& text) { std::ofstream(to, std::ios::binary) << text; }

void make_pages(const path& output, const std::vector<path>& files) {
    topics found;
    for (const path& file : files) {
        const string name = page_name(file);
        topics not_listed;
        string html = with_anchors(html_of(read(file)), name, is_reference(file) ? found : not_listed);
        html = with_pictures(with_links(html, file, files));
        write(output / name, page_of(plain(html.substr(0, html.find("</h1>"))), html));
    }
    glossary words;
    string list;
    for (const explanation& one : found.headings) {
        if (words[one.word].empty()) list += one.word + '\t' + one.place + '\n';
        words[one.word].push_back(one);
    }
    const glossary in_headings = words;
    for (const explanation& one : found.rows) words[one.word].push_back(one);
    for (const auto& [word, places] : words) // what stands in several tables has its choice of pages
        if (!in_headings.contains(word))
            list += word + '\t' + (places.size() == 1 ? places[0].place : "a-z.html#" + anchor_of_row(word)) + '\n';
    write(output / "topics", list);
    write(output / "a-z.html", page_of("A to Z", a_to_z(words)));
}

} // namespace

int main(int count, char** arguments) try {
    if (count < 3) throw std::runtime_error("help_pages OUTPUT FILE.md...");
    make_pages(arguments[1], {arguments + 2, arguments + count});
    return 0;
} catch (const std::exception& fault) {
    std::cerr << "help_pages: " << fault.what() << '\n';
    return 1;
}
