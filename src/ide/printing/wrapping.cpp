/*
 * Cuts a long line into pieces by looking backwards from the last character that fits, first for a
 * good place, then for a symbol, and at last cutting at the full width.
 */
#include "ide/printing/wrapping.h"

#include <algorithm>

namespace zalvor {

namespace {

// After a blank, before a bracket or a statement; else after a symbol, so that names and numbers stay whole.
int end_of_piece(std::u32string_view line, const std::vector<colour_code>* codes, int start, int room, bool is_header) {
    const int full = start + room, half = start + std::max(1, room / 2);
    // With start 0 and room 10 the ends 10 down to 6 are tried, so a piece keeps more than half
    // its room. Reading line[end] needs a line longer than start + room, which sprn_pieces has
    // checked.
    for (int end = full; end > half; --end) {
        const char32_t before = line[std::size_t(end - 1)], after = line[std::size_t(end)];
        if (before == U' ' || after == U'(' || after == U'⋄' || (is_header && before == U';')) return end;
    }
    const auto is_symbol = [&](int at) {
        const colour_code code = (*codes)[std::size_t(at)];
        return code == colour_code::primitive || code == colour_code::bad_character || code == colour_code::colon;
    };
    for (int end = full; codes && end > half; --end)
        if (is_symbol(end - 1)) return end;
    return full;
}

} // namespace

std::vector<int> sprn_pieces(std::u32string_view line, const std::vector<colour_code>* codes, const wrap_rules& rules) {
    std::vector<int> starts{0};
    const int length = int(line.size());
    const bool has_codes = codes && codes->size() >= line.size();
    // The first piece has the whole width, later ones lose the lead.
    for (int room = rules.width; room > 0; room = rules.width - rules.lead) {
        if (length - starts.back() <= room) return starts;
        starts.push_back(end_of_piece(line, has_codes ? codes : nullptr, starts.back(), room, rules.is_header));
    }
    return {};
}

} // namespace zalvor
