/*
 * Finds what belongs together at the cursor. A bracket is matched within its line by counting,
 * with the colours telling which characters are brackets at all. Keywords are matched across lines
 * by following the ring that the pairing of the whole source has made. The bracket is tried first,
 * and keywords only if it has no partner.
 */
#include "session/colouring/source_queries.h"

#include "session/colouring/colour_codes.h"

#include <algorithm>

namespace zalvor {

namespace {

// In the same order, so that one position names both halves of a pair.
constexpr std::u32string_view openers = U"([{", closers = U")]}";

// False for a bracket in a text or a comment. Braces have the codes of keywords.
bool is_bracket(colour_code code) { return code == colour_code::primitive || is_keyword_code(code); }

std::vector<matching_part> matching_keywords(source_colours& colours, text_place cursor) {
    const std::vector<placed_keyword>& all = colours.structure();
    const auto at_cursor = [=](const placed_keyword& k) {
        const int column = int(k.keyword.column);
        return k.line == cursor.line && cursor.column >= column && cursor.column < column + int(k.keyword.length);
    };
    // The list is in order of lines, so the search can begin at the first keyword of the cursor's
    // line or behind it.
    const auto line = std::ranges::lower_bound(all, cursor.line, {}, &placed_keyword::line);
    const auto found = std::find_if(line, all.end(), at_cursor);
    if (found == all.end() || found->next == placed_keyword::none) return {};
    std::vector<matching_part> parts;
    const int first = int(found - all.begin());
    int at = first;
    // Round the ring until it comes back to the start. The other two conditions end the walk if
    // the ring isn't closed.
    do {
        const placed_keyword& placed = all[at];
        // A keyword without characters of its own has nothing to show, but still leads on to the
        // next one.
        if (placed.keyword.length > 0)
            parts.push_back({{placed.line, int(placed.keyword.column)}, int(placed.keyword.length)});
        at = placed.next;
    } while (at != first && at != placed_keyword::none && parts.size() < all.size());
    // The ring was entered at the cursor, perhaps in the middle of the structure.
    std::ranges::sort(parts, {}, &matching_part::place);
    return parts;
}

} // namespace

// `column` must be within the line, and `codes` must have a code for each of its characters.
std::optional<std::size_t> sess_find_matching_bracket(std::u32string_view line, const std::vector<colour_code>& codes,
                                                      std::size_t column) {
    const bool forward = openers.find(line[column]) != openers.npos;
    const std::size_t kind = (forward ? openers : closers).find(line[column]);
    if (kind == openers.npos || !is_bracket(codes[column])) return {};
    int depth = 0;
    // Going backwards from column 0 wraps round to a huge number, which ends the loop as well.
    for (std::size_t at = column; at < line.size(); forward ? ++at : --at) {
        if (!is_bracket(codes[at])) continue;
        // Only brackets of the same kind count. In (a(b)c) from column 0 the depth goes 1, 2, 1
        // and is 0 at column 6; from column 6 it goes -1, -2, -1 and is 0 at column 0.
        depth += (line[at] == openers[kind]) - (line[at] == closers[kind]);
        if (depth == 0) return at;
    }
    return {};
}

std::vector<matching_part> sess_match_at_cursor(source_colours& colours, const text_lines& lines, text_place cursor) {
    const std::u32string& line = lines.text(cursor.line);
    const std::vector<colour_code>& codes = colours.codes(cursor.line);
    // The cursor may stand behind the last character, where there is still a bracket before it but
    // no code at it.
    if (cursor.column > 0 && std::size_t(cursor.column) <= line.size()) {
        const std::size_t before = cursor.column - 1;
        if (const auto partner = sess_find_matching_bracket(line, codes, before))
            return {{{cursor.line, int(before)}, 1}, {{cursor.line, int(*partner)}, 1}};
    }
    const bool at_keyword = std::size_t(cursor.column) < codes.size() && is_keyword_code(codes[cursor.column]);
    return at_keyword ? matching_keywords(colours, cursor) : std::vector<matching_part>{};
}

} // namespace zalvor
