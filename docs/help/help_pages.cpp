// Makes the help pages: each Markdown file of the reference becomes a web page, and the list of topics says on which
// page and at which heading a name is explained.
//
//     help_pages OUTPUT FILE.md...
#include <md4c-html.h>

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

string read(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) throw std::runtime_error("cannot read " + path.string());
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

struct topics {
    std::vector<std::pair<string, string>> headings, rows; // name and place; what a heading explains goes first
};

// Gives each heading its anchor, and notes the names in headings and in the first column of tables.
string with_anchors(string html, const string& page, topics& found) {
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
            for (const string& name : names_in(piece)) found.headings.emplace_back(name, place);
            piece = piece.substr(0, opening - 1) + " id=\"" + anchor + "\">" + piece.substr(opening);
        } else if (begins_row) {
            for (const string& name : names_in(piece)) found.rows.emplace_back(name, place);
        }
        made += piece;
        at = end;
    }
    return made;
}

string page_of(const string& title, const string& body) {
    return "<!DOCTYPE html>\n<html lang=\"en\">\n<meta charset=\"utf-8\">\n<title>" + title +
           "</title>\n<link rel=\"stylesheet\" href=\"pages.css\">\n<nav><a href=\"index.html\">All pages</a></nav>\n" +
           body + "</html>\n";
}

string page_name(const std::filesystem::path& markdown) {
    const string stem = markdown.stem().string();
    return (stem == "README" ? "index" : stem) + ".html";
}

void make_pages(const std::filesystem::path& output, const std::vector<std::filesystem::path>& files) {
    topics found;
    for (const std::filesystem::path& file : files) {
        const string markdown = read(file), name = page_name(file);
        string html = with_anchors(html_of(markdown), name, found);
        for (const std::filesystem::path& other : files) {
            const string link = "href=\"" + other.filename().string();
            replace_all(html, link, "href=\"" + page_name(other));
        }
        replace_all(html, "src=\"../", "src=\"");
        const string title = plain(html.substr(0, html.find("</h1>")));
        std::ofstream(output / name, std::ios::binary) << page_of(title, html);
    }
    std::ofstream list(output / "topics", std::ios::binary);
    std::map<string, string> known;
    for (const auto* const part : {&found.headings, &found.rows})
        for (const auto& [name, place] : *part)
            if (known.emplace(name, place).second) list << name << '\t' << place << '\n';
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
