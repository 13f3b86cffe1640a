/*
 * Finds the link in a line that covers a column, and opens a link. The search goes from prefix to
 * prefix, each link reaching as far as its characters and brackets allow. Opening completes an
 * address that lacks its scheme, except for files, which go to the caller's opener.
 */
#include "ide/source/text_links.h"

#include "ide/source/links.h"

#include <algorithm>
#include <array>

namespace zalvor {

namespace {

constexpr std::array<std::u32string_view, 5> prefixes = {U"http://", U"https://", U"mailto:", U"www.", U"file://"};

// Everything beyond ASCII counts as a letter, so a prefix right behind an accented letter begins
// no link. Within a link such characters aren't allowed, and they end it.
bool is_letter_or_digit(char32_t c) {
    return (c >= U'0' && c <= U'9') || (c >= U'A' && c <= U'Z') || (c >= U'a' && c <= U'z') || c > 0x7F;
}
bool may_be_in_link(char32_t c) {
    constexpr std::u32string_view marks = U"%-._~:/\\?#[]@!$&()*+,;=";
    return (c <= 0x7F && is_letter_or_digit(c)) || marks.find(c) != marks.npos;
}

struct found_prefix {
    std::size_t at = std::u32string_view::npos, length = 0;
};

// The first prefix that begins a link. One within a word or an address doesn't, such as the www. in ftp.www.org; one
// behind ( or [ does.
found_prefix ed_find_link_prefix(std::u32string_view text, std::size_t from) {
    found_prefix first;
    for (const std::u32string_view prefix : prefixes) {
        std::size_t at = text.find(prefix, from);
        while (at != text.npos && at > from && (is_letter_or_digit(text[at - 1]) || may_be_in_link(text[at - 1])) &&
               text[at - 1] != U'(' && text[at - 1] != U'[')
            at = text.find(prefix, at + 1);
        // The leftmost wins, whatever the order of the prefixes; npos is never smaller, so a
        // prefix not found changes nothing.
        if (at < first.at) first = {at, prefix.size()};
    }
    return first;
}

// A bracket that was not opened within the link stands around it.
std::size_t link_end(std::u32string_view text, std::size_t at) {
    int round = 0, square = 0;
    for (; at < text.size() && may_be_in_link(text[at]); ++at) {
        round += (text[at] == U'(') - (text[at] == U')');
        square += (text[at] == U'[') - (text[at] == U']');
        if (round < 0 || square < 0) break;
    }
    return at;
}

} // namespace

text_link ed_link_at(std::u32string_view line, std::size_t column) {
    for (std::size_t from = 0;;) {
        const found_prefix prefix = ed_find_link_prefix(line, from);
        // Links come from left to right, so one that begins behind the column ends the search.
        if (prefix.at == line.npos || prefix.at > column) return {};
        const std::size_t end = link_end(line, prefix.at + prefix.length);
        if (column < end) return {prefix.at, end - prefix.at};
        // The end lies behind the prefix just found, so each turn moves on.
        from = end;
    }
}

bool ed_launch_link(std::u32string_view link, const text_opener& open_text) {
    constexpr std::u32string_view file = U"file://", letter = U"mailto:", web = U"www.";
    if (link.starts_with(file)) return open_text(link.substr(file.size()));
    std::u32string address(link);
    if (link.starts_with(web))
        address = U"https://" + address;
    else if (link.find(U':') == link.npos && link.find(U'@') != link.npos)
        address = std::u32string(letter) + address;
    return ide_open_link(address);
}

} // namespace zalvor
