/*
 * Cuts whole pages into sections at their id attributes and writes them out as the array of a
 * script. Sections gather in sections_ through add, find opens one of them to changes, and write
 * leaves them as they are. Since add may move the elements, a pointer from find holds only until
 * the next add.
 */
#include "search_index.h"

#include "html_text.h"

#include <algorithm>
#include <fstream>
#include <map>

using std::string;
using std::string_view;

namespace {

// As a script has it, with one blank between words.
string quoted(const string& text) {
    string made = "\"";
    for (const char c : text) {
        const bool is_blank = c == '\n' || c == ' ';
        if (is_blank && made.back() == ' ') continue;
        if (c == '"' || c == '\\') made += '\\';
        made += is_blank ? ' ' : c;
    }
    return made + '"';
}

} // namespace

void search_index::add(const string& html, const string& page) {
    constexpr string_view name = " id=\"", heading_end = "</h", cell_end = "</td>", row_end = "</tr>";
    const string title = plain(html.substr(0, html.find("</h1>")));
    std::size_t at = 0, around = sections_.size(); // the heading's section
    for (std::size_t found; (found = html.find(name, at)) != html.npos;) {
        const std::size_t tag = html.rfind('<', found), start = found + name.size(), quote = html.find('"', start);
        const bool is_row = html.compare(tag, 3, "<tr") == 0;
        if (around < sections_.size()) sections_[around].text += plain(string_view(html).substr(at, tag - at));
        const std::size_t end = html.find(is_row ? cell_end : heading_end, quote);
        // A heading's id must be its last attribute: in id="a">Add the text begins two characters
        // behind the closing quote.
        const std::size_t begin = is_row ? html.find("<td", quote) : quote + 2;
        const string heading = plain(string_view(html).substr(begin, end - begin));
        at = html.find('>', end) + 1;
        // An index outlasts the moves of push_back. Rows leave it alone, so text behind them still
        // goes to the heading.
        if (!is_row) around = sections_.size();
        sections_.push_back({page + '#' + html.substr(start, quote - start), heading, title, "", ""});
        if (!is_row) continue;
        const std::size_t behind = html.find(row_end, at);
        sections_.back().text = plain(string_view(html).substr(at, behind - at));
        at = behind;
    }
    if (around < sections_.size()) sections_[around].text += plain(string_view(html).substr(at));
}

section* search_index::find(const string& page, const string& beginning) {
    // With the # in it, page "a" doesn't match places of "ab"; the first match in order of adding
    // wins.
    const auto found = std::ranges::find_if(
        sections_, [&](const section& one) { return one.heading.starts_with(beginning) && one.place.starts_with(page + '#'); });
    return found == sections_.end() ? nullptr : &*found;
}

// Rows that many classes have in common are found once.
void search_index::write(const std::filesystem::path& to) const {
    std::ofstream file(to, std::ios::binary);
    std::map<std::pair<string_view, string_view>, bool> is_known;
    file << "const sections = [\n";
    for (const section& one : sections_) {
        // A new key starts as false, so the first section with this heading and text is written,
        // and later ones are skipped whatever their page.
        if (std::exchange(is_known[{one.heading, one.text}], true)) continue;
        file << '[' << quoted(one.place) << ',' << quoted(one.heading) << ',' << quoted(one.page) << ','
             << quoted(one.everyday) << ',' << quoted(one.text) << "],\n";
    }
    file << "];\n";
}
