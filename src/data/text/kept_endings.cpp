/*
 * Carries line ends from an old text over to its edited version by pairing each new line with at
 * most one old line. Lines found once in both texts are the anchors, equal neighbours join them
 * from both sides, and what remains is paired by place. The endings come in with one entry for
 * each new line and are changed only where an old line supplies one.
 */
#include "data/text/kept_endings.h"

#include <algorithm>
#include <cstdint>
#include <unordered_map>

namespace zalvor {

bool tf_end_in_several_ways(const std::vector<ended_line>& lines) {
    return std::ranges::any_of(lines, [&](const ended_line& line) {
        return line.ending != lines[0].ending && line.ending != line_ending::none;
    });
}

// A line that both texts have once is the same one. So are equal lines beside it, and what is left beside these has
// been changed. Copies end as their original.
void tf_keep_endings(const std::vector<ended_line>& old, const std::vector<std::string>& lines,
                     std::vector<line_ending>& endings) {
    struct uses {
        std::size_t old = 0, now = 0, latest_old = 0;
    };
    std::unordered_map<std::string_view, uses> texts;
    for (std::size_t i = 0; i < old.size(); ++i) {
        uses& of_text = texts[old[i].text];
        ++of_text.old;
        of_text.latest_old = i;
    }
    for (const std::string& line : lines) ++texts[line].now;

    // Half the range leaves room on both sides: one more or one less is still no place in the old
    // text. SIZE_MAX plus one would wrap to 0, the first line.
    constexpr std::size_t unknown = SIZE_MAX / 2; // and so are the places beside it
    std::vector<std::size_t> origins(lines.size(), unknown);
    std::vector<bool> is_taken(old.size());
    const auto end_as = [&](std::size_t i, std::size_t origin) {
        if (old[origin].ending != line_ending::none) endings[i] = old[origin].ending;
    };
    const auto pair = [&](std::size_t i, std::size_t origin) {
        if (origins[i] != unknown || origin >= old.size() || is_taken[origin]) return;
        origins[i] = origin;
        is_taken[origin] = true;
        // A line whose text occurs in the old one keeps the end of that copy, even when paired
        // here with a different line.
        if (old[origin].text == lines[i] || texts[lines[i]].old == 0) end_as(i, origin);
    };
    const auto pair_equal = [&](std::size_t i, std::size_t origin) {
        if (origin < old.size() && old[origin].text == lines[i]) pair(i, origin);
    };
    const auto behind_previous = [&](std::size_t i) { return i == 0 ? 0 : origins[i - 1] + 1; };
    // Before place 0, or with no old lines, this wraps to SIZE_MAX, which the range checks refuse.
    const auto before_next = [&](std::size_t i) { return (i + 1 == lines.size() ? old.size() : origins[i + 1]) - 1; };

    for (std::size_t i = 0; i < lines.size(); ++i) {
        const uses& of_text = texts[lines[i]];
        if (of_text.old != 0) end_as(i, of_text.latest_old);
        if (of_text.old == 1 && of_text.now == 1) pair(i, of_text.latest_old);
    }
    for (std::size_t i = 0; i < lines.size(); ++i) pair_equal(i, behind_previous(i));
    for (std::size_t i = lines.size(); i-- > 0;) pair_equal(i, before_next(i));
    // With a, b, c edited to a, X, c, the outer lines are already paired, so X takes the place of
    // b and its end.
    for (std::size_t i = 0; i < lines.size(); ++i) pair(i, behind_previous(i));

    for (std::size_t i = 0; i < lines.size(); ++i) { // lines that were joined end as the last of them
        if (texts[lines[i]].old != 0) continue;
        // When ab and cd become abcd, the new line is paired with ab, cd is left untaken, and the
        // end of cd wins. An unknown origin lies beyond the old lines, so the loop does not start.
        for (std::size_t gone = origins[i] + 1; gone < old.size() && !is_taken[gone]; ++gone)
            if (!old[gone].text.empty() && lines[i].ends_with(old[gone].text)) end_as(i, gone);
    }
}

} // namespace zalvor
