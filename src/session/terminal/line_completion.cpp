/*
 * Turns the candidates of a completion query into text for a terminal: what can be typed for all
 * of them, or a listing in columns. Both functions only build strings, which the caller types or
 * writes.
 */
#include "session/terminal/line_completion.h"

#include "runtime/text/utf.h"

#include <algorithm>
#include <tuple>

namespace zalvor {

std::u32string completion_in_common(const completion_offer& offer) {
    const std::vector<completion_candidate>& candidates = offer.found.candidates;
    if (candidates.empty()) return {};
    if (candidates.size() == 1) return sess_ac_insert(offer, 0);
    std::u16string_view same = candidates[0].text;
    for (const completion_candidate& candidate : candidates) {
        // Shortens `same` to what it shares with each candidate: counter and county leave count.
        const auto end = std::ranges::mismatch(same, candidate.text).in1;
        same = same.substr(0, std::size_t(end - same.begin()));
    }
    // The first `replaced` characters are on the line already: of count, with 3 replaced, nt is
    // typed.
    return same.size() > offer.found.replaced ? utf32_from_utf16(same.substr(offer.found.replaced)) : U"";
}

std::u32string completion_listing(const completion_offer& offer, std::size_t rows, std::size_t columns) {
    if (columns == 0) std::tie(rows, columns) = std::tuple(24, 80); // a terminal that doesn't tell
    std::size_t width = 0;
    for (const completion_candidate& candidate : offer.found.candidates)
        width = std::max(width, candidate.text.size() + 2);
    const std::size_t in_a_row = std::max<std::size_t>(1, columns / width), count = offer.found.candidates.size();
    // At most half the screen is filled: 24 rows of 80 columns and a width of 12 give 6 * 12 = 72
    // candidates.
    const std::size_t shown = std::min(count, in_a_row * std::max<std::size_t>(1, rows / 2));
    std::u32string listing;
    for (std::size_t i = 0; i < shown; ++i) {
        const std::u32string text = utf32_from_utf16(offer.found.candidates[i].text);
        const bool ends_row = (i + 1) % in_a_row == 0 || i + 1 == shown;
        listing += ends_row ? text + U"\n" : text + std::u32string(width - text.size(), U' ');
    }
    if (shown < count) listing += U"...\n";
    return listing;
}

} // namespace zalvor
