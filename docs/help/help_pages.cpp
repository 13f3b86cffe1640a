// Makes the help pages: each Markdown file becomes a web page, and the list of topics says on which page of the
// reference and at which heading a name is explained.
//
//     help_pages OUTPUT EVERYDAY FILE.md...
//
// EVERYDAY has the words that lead to a section though they name nothing there.
#include "html_text.h"
#include "search_index.h"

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

// As links in the reference name it: small letters, and hyphens for blanks. A heading of symbols alone is named by
// them.
string anchor_of(const string& heading) {
    const string text = plain(heading);
    string anchor;
    for (const char c : text)
        if (std::isalnum(static_cast<unsigned char>(c)) || c == ' ' || c == '-' || c == '_')
            anchor += char(std::tolower(c));
    const std::size_t first = anchor.find_first_not_of(' ');
    if (first == anchor.npos) return text;
    anchor = anchor.substr(first, anchor.find_last_not_of(' ') + 1 - first);
    std::replace(anchor.begin(), anchor.end(), ' ', '-');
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

bool is_letter(char c) { return std::isalpha(static_cast<unsigned char>(c)) != 0; }
bool is_capital(char c) { return std::isupper(static_cast<unsigned char>(c)) != 0; }
bool is_digit(char c) { return std::isdigit(static_cast<unsigned char>(c)) != 0; }

bool is_message(string_view text) { // several words, such as the name of an error
    return text.find(' ') != text.npos &&
           std::all_of(text.begin(), text.end(), [](char c) { return is_letter(c) || string_view(" /-')").find(c) != string_view::npos; });
}

// What somebody may look up of the code at the start of a row: a service such as 1200⌶, a switch, a message or a name.
// Empty: nothing. A name in small letters alone could be anybody's.
string word_in(const string& code, std::size_t shortest) {
    constexpr string_view service = "⌶", signs = " .,'(){}[]<>=/\\|-\"$*";
    if (const std::size_t sign = code.find(service); sign != code.npos) {
        std::size_t first = sign;
        while (first > 0 && is_digit(code[first - 1])) --first;
        return first == sign ? "" : code.substr(first, sign + service.size() - first);
    }
    constexpr string_view begins_word = "-+:"; // of a switch, or of a line in a script
    if (code.size() > 1 && begins_word.find(code[0]) != begins_word.npos && is_letter(code[1]))
        return code.substr(0, code.find(' '));
    if (is_message(code)) return code;
    const bool is_name = code.size() >= shortest && !is_digit(code[0]) && code.find_first_of(signs) == code.npos &&
                         std::any_of(code.begin(), code.end(), [](char c) { return c == '_' || is_capital(c); });
    return is_name ? code : "";
}

string anchor_of_row(string word) {
    std::replace(word.begin(), word.end(), ' ', '-');
    return word;
}

struct explanation {
    string word, place, title; // the heading of its entry, or the title of its page
};
struct topics {
    std::vector<explanation> headings, rows; // what a heading explains goes first
    std::vector<explanation> plain_words;    // of the glossary
};

// The beginning of a row, with a place of its own if it explains names, or a word in the glossary.
string with_place(string row, const string& page, const string& title, bool is_in_glossary, topics& found) {
    constexpr std::size_t opening = 3, shortest_in_rows = 3; // <tr; dd and mm are also names of variables
    std::vector<string> names = names_in(row);
    for (string& name : names) name = word_in(name, shortest_in_rows);
    std::erase(names, "");
    std::vector<explanation>& words = is_in_glossary ? found.plain_words : found.rows;
    if (is_in_glossary) names = {row.substr(row.rfind('>') + 1)};
    if (names.empty()) return row;
    const string anchor = anchor_of_row(names[0]);
    for (const string& name : names) words.push_back({name, page + '#' + anchor, title});
    return row.insert(opening, " id=\"" + anchor + '"');
}

// Gives each heading its anchor, and each row of a table that explains a word. Notes these words.
string with_anchors(string html, const string& page, topics& found) {
    const string title = plain(html.substr(0, html.find("</h1>")));
    string made, place = page;
    std::map<string, int> uses; // of each anchor
    for (std::size_t at = 0; at < html.size();) {
        const std::size_t tag = html.find('<', at);
        made.append(html, at, tag - at);
        if (tag == html.npos) break;
        const bool is_heading = html[tag + 1] == 'h' && is_digit(html[tag + 2]);
        const bool begins_row = html.compare(tag, 8, "<tr>\n<td") == 0;
        const std::size_t end = is_heading   ? html.find("</h", tag)
                                : begins_row ? html.find("</td>", tag)
                                             : html.find('>', tag) + 1;
        string piece = html.substr(tag, end - tag);
        if (is_heading) {
            constexpr std::size_t opening = 4; // <h3>
            string anchor = anchor_of(piece);
            if (const int earlier = uses[anchor]++; earlier > 0) anchor += '-' + std::to_string(earlier);
            place = page + '#' + anchor;
            constexpr char smallest_of_entries = '3'; // below these stand options, such as IC
            constexpr std::size_t shortest_option = 2;
            const bool is_entry = piece[2] <= smallest_of_entries;
            for (const string& name : names_in(piece))
                if (const string word = is_entry ? name : word_in(name, shortest_option); !word.empty())
                    (is_entry ? found.headings : found.rows).push_back({word, place, is_entry ? plain(piece) : title});
            piece = piece.substr(0, opening - 1) + " id=\"" + anchor + "\">" + piece.substr(opening);
        } else if (begins_row) {
            piece = with_place(piece, page, title, page == "glossary.html", found);
        }
        made += piece;
        at = end;
    }
    return made;
}

std::vector<string> links_to_headings(string_view html, char size) {
    const string opening = string("<h") + size + " id=\"";
    std::vector<string> links;
    for (std::size_t at = html.find(opening); at != html.npos; at = html.find(opening, at)) {
        at += opening.size();
        const std::size_t quote = html.find('"', at), text = quote + 2;
        links.push_back(" <a href=\"#" + string(html.substr(at, quote - at)) + "\">" +
                        string(html.substr(text, html.find("</h", text) - text)) + "</a>");
    }
    return links;
}

// Links to the sections, below the title.
string with_contents(const string& html) {
    constexpr string_view title_end = "</h1>";
    const std::vector<string> sections = links_to_headings(html, '2');
    if (sections.size() < 2) return html;
    string links;
    for (const string& link : sections) links += link;
    const std::size_t below = html.find(title_end) + title_end.size();
    return html.substr(0, below) + "\n<nav>" + links + "</nav>" + html.substr(below);
}

// Links to the questions of a section, below its heading.
string with_questions(const string& html) {
    constexpr string_view section = "<h2 ", section_end = "</h2>";
    string made;
    std::size_t at = 0;
    for (std::size_t end; (end = html.find(section_end, at)) != html.npos;) {
        const std::size_t below = end + section_end.size();
        string links;
        for (const string& link : links_to_headings(html.substr(below, html.find(section, below) - below), '3'))
            if (link.ends_with("?</a>")) links += link;
        made.append(html, at, below - at);
        if (!links.empty()) made += "\n<div class=\"questions\">" + links + "</div>";
        at = below;
    }
    return made + html.substr(at);
}

constexpr char head[] = R"(<nav class="head"><a href="index.html">All pages</a> <a href="a-z.html">A to Z</a>
<input id="search" type="search" placeholder="Search" aria-label="Search" autocomplete="off"><div id="found" hidden></div>
</nav>
<script src="search_index.js" defer></script>
<script src="search.js" defer></script>
)";

string page_of(const string& title, const string& body) {
    return "<!DOCTYPE html>\n<html lang=\"en\">\n<meta charset=\"utf-8\">\n<title>" + title +
           "</title>\n<link rel=\"stylesheet\" href=\"pages.css\">\n" + head + body + "</html>\n";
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

// Services in the order of their numbers, all else in that of its characters.
struct in_order {
    static unsigned long number_in(const string& word) { return is_digit(word[0]) ? std::stoul(word) : 0; }
    bool operator()(const string& a, const string& b) const {
        return std::pair(number_in(a), string_view(a)) < std::pair(number_in(b), string_view(b));
    }
};
using glossary = std::map<string, std::vector<explanation>, in_order>; // by the word

// A property and an event of one name stand on the same page.
string links_to(const std::vector<explanation>& places) {
    string links;
    for (const explanation& one : places)
        if (const string link = " <a href=\"" + one.place + "\">" + one.title + "</a>"; links.find(link) == links.npos)
            links += link;
    return links;
}

string letters_of(const string& word) { // by which it is sorted
    string letters(std::find_if(word.begin(), word.end(), is_letter), word.end());
    std::transform(letters.begin(), letters.end(), letters.begin(), [](char c) { return char(std::tolower(c)); });
    return letters;
}

// All words with all their pages, in the order of their letters.
string a_to_z(const glossary& names, const glossary& plain_words) {
    std::multimap<string, string> lines;
    for (const auto& [name, places] : names)
        lines.emplace(letters_of(name), "<p id=\"" + anchor_of_row(name) + "\"><code>" + name + "</code>" +
                                            links_to(places) + "</p>\n");
    for (const auto& [word, places] : plain_words)
        lines.emplace(letters_of(word), "<p>" + word + links_to(places) + "</p>\n");
    string all, leading, letter;
    for (const auto& [letters, line] : lines) {
        if (letters.substr(0, 1) != letter) {
            letter = letters.substr(0, 1);
            const string capital(1, char(std::toupper(letter[0])));
            leading += " <a href=\"#letter-" + capital + "\">" + capital + "</a>";
            all += "<h2 id=\"letter-" + capital + "\">" + capital + "</h2>\n";
        }
        all += line;
    }
    return "<h1>A to Z</h1>\n<nav class=\"letters\">" + leading + "</nav>\n" + all;
}

string next_field(std::istream& from, char end) {
    string field;
    std::getline(from >> std::ws, field, end);
    return field.substr(0, field.find_last_not_of(' ') + 1);
}

// Each line of the file has words, a page, and how a heading or a row there begins:
// "average, mean | tasks.md | What are the average".
glossary everyday_words(const path& from, search_index& index) {
    glossary words;
    std::ifstream file(from);
    while (file >> std::ws) {
        const string names = next_field(file, '|'), page = next_field(file, '|'), heading = next_field(file, '\n');
        section* const place = index.find(page_name("reference/" + page), heading);
        if (!place) continue; // the tests name it
        place->everyday += names + ", ";
        std::istringstream all(names);
        while (all) {
            const string word = next_field(all, ',');
            if (!word.empty()) words[word].push_back({word, place->place, place->heading});
        }
    }
    return words;
}

void write(const path& to, const string& text) { std::ofstream(to, std::ios::binary) << text; }

void make_pages(const path& output, const path& everyday, const std::vector<path>& files) {
    topics found;
    search_index index;
    for (const path& file : files) {
        const string name = page_name(file);
        topics not_listed;
        string html = with_anchors(html_of(read(file)), name, is_reference(file) ? found : not_listed);
        html = with_pictures(with_links(html, file, files));
        index.add(html, name);
        html = with_contents(with_questions(html));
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
    glossary plain_words = everyday_words(everyday, index);
    for (const explanation& one : found.plain_words) plain_words[one.word].push_back(one);
    write(output / "a-z.html", page_of("A to Z", a_to_z(words, plain_words)));
    index.write(output / "search_index.js");
}

} // namespace

int main(int count, char** arguments) try {
    if (count < 4) throw std::runtime_error("help_pages OUTPUT EVERYDAY FILE.md...");
    make_pages(arguments[1], arguments[2], {arguments + 3, arguments + count});
    return 0;
} catch (const std::exception& fault) {
    std::cerr << "help_pages: " << fault.what() << '\n';
    return 1;
}
