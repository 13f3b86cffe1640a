#include "session/editor/lines_after_edit.h"

#include <algorithm>
#include <cstdint>
#include <map>
#include <numeric>
#include <optional>
#include <span>
#include <string_view>

namespace zalvor {

namespace {

using compared_lines = std::span<const std::u32string>;

constexpr int line_is_gone = -1;

class line_set {
    static constexpr std::size_t word_bits = 64;
    std::vector<std::uint64_t> words_;

  public:
    line_set(std::size_t lines, bool filled) : words_(lines / word_bits + 1, filled ? ~std::uint64_t{} : 0) {}
    bool has(std::size_t line) const { return words_[line / word_bits] >> line % word_bits & 1; }
    void add(std::size_t line) { words_[line / word_bits] |= std::uint64_t{1} << line % word_bits; }

    // In each run of lines in the set, the first one that is among the leavers too goes out, and the one behind the run
    // comes in: there an addition's carry ends. So a word of lines takes no longer than one.
    void exchange(const line_set& leavers) {
        std::uint64_t carry = 0;
        for (std::size_t i = 0; i < words_.size(); ++i) {
            const std::uint64_t old = words_[i], leaving = old & leavers.words_[i], sum = old + leaving;
            words_[i] = (sum + carry) | (old - leaving);
            carry = sum < old || sum + carry < sum;
        }
    }
};

// For each line its place in the other text. As many as possible have one, in the same order.
std::vector<int> places_in_order(compared_lines before, compared_lines now) {
    std::map<std::u32string_view, line_set> alike;
    for (std::size_t i = 0; i < before.size(); ++i)
        alike.try_emplace(before[i], before.size(), false).first->second.add(i);

    // The longest common subsequence, with a bit for each old line. idle[k] has those that add nothing to it: the old
    // text down to such a line has no more in common with the first k new lines than it has without that line.
    std::vector<line_set> idle{line_set(before.size(), true)};
    for (const std::u32string& line : now) {
        idle.push_back(idle.back());
        if (const auto found = alike.find(line); found != alike.end()) idle.back().exchange(found->second);
    }

    std::vector<int> places(before.size(), line_is_gone);
    for (std::size_t line = before.size(), place = now.size(); line-- > 0;) {
        if (idle[place].has(line)) continue;
        while (!idle[place - 1].has(line)) --place;
        places[line] = int(--place);
    }
    return places;
}

std::size_t letters_in_common(std::u32string_view a, std::u32string_view b) { // at both ends
    const std::size_t shorter = std::min(a.size(), b.size());
    const auto head = std::size_t(std::mismatch(a.begin(), a.begin() + shorter, b.begin()).first - a.begin());
    const auto tail = std::mismatch(a.rbegin(), a.rbegin() + (shorter - head), b.rbegin()).first - a.rbegin();
    return head + std::size_t(tail);
}

// Between these places, if a third of the line's letters stand there, too.
std::optional<int> place_of_most_alike(std::u32string_view line, compared_lines now, int first, int last) {
    std::size_t least = (line.size() + 2) / 3;
    std::optional<int> found;
    for (int place = last; place >= first; --place)
        if (const std::size_t common = letters_in_common(line, now[std::size_t(place)]); common >= least) {
            least = common + 1;
            found = place;
        }
    return found;
}

// A line that has become two is the first of them. Where some have gone for good, a changed one may have moved up.
void place_lines_that_are_gone(std::vector<int>& places, compared_lines before, compared_lines now) {
    for (std::size_t begin = 1, end; begin < places.size(); begin = end + 1) {
        for (end = begin; places[end] == line_is_gone;) ++end;
        const int first = places[begin - 1] + 1, come = places[end] - first, gone = int(end - begin);
        for (int i = 0; i < gone; ++i) {
            const std::size_t line = begin + std::size_t(i);
            int& place = places[line];
            place = first + std::min(i, std::max(come - 1, 0));
            if (come > 0 && gone > come) {
                place = place_of_most_alike(before[line], now, first, place).value_or(place);
            } else if (come > gone && i > 0) { // behind the one above, before which lines may have come
                const int above = places[line - 1], last = place - 1 + come - gone;
                place = 1 + place_of_most_alike(before[line - 1], now, above, last).value_or(above);
            }
        }
    }
}

std::map<std::u32string_view, int> lone_lines(compared_lines lines) {
    std::map<std::u32string_view, int> found;
    for (std::size_t i = 1; i < lines.size(); ++i)
        if (const auto [at, is_new] = found.try_emplace(lines[i], int(i)); !is_new) at->second = line_is_gone;
    std::erase_if(found, [](const auto& line) { return line.second == line_is_gone; });
    return found;
}

} // namespace

std::vector<int> lines_after_edit(const std::vector<std::u32string>& before, const std::vector<std::u32string>& now) {
    std::vector<int> places(before.size() + 1);
    std::iota(places.begin(), places.end(), 0);
    if (before.empty() || now.empty()) return places;

    const std::size_t shorter = std::min(before.size(), now.size());
    std::size_t above = 1, below = 0; // lines that are the same at either end, with the header
    while (above < shorter && before[above] == now[above]) ++above;
    while (below < shorter - above && before.end()[-1 - below] == now.end()[-1 - below]) ++below;
    for (std::size_t i = 0; i <= below; ++i) places.end()[-1 - i] = int(now.size() - i);
    const auto changed = [&](compared_lines lines) { return lines.subspan(above, lines.size() - below - above); };
    std::ranges::transform(places_in_order(changed(before), changed(now)), places.begin() + above,
                           [&](int place) { return place == line_is_gone ? place : place + int(above); });
    place_lines_that_are_gone(places, before, now);

    const auto lone_now = lone_lines(now);
    for (const auto& [text, line] : lone_lines(before))
        if (const auto found = lone_now.find(text); found != lone_now.end()) places[line] = found->second;
    return places;
}

std::vector<int> calls_after_edit(const std::vector<std::u32string>& before, const std::vector<std::u32string>& now,
                                  const std::vector<int>& places) {
    const std::size_t end = before.size();
    const auto is_as_before = [&](std::size_t line) {
        const auto place = std::size_t(places[line]);
        return line == end || (place < now.size() && before[line] == now[place]);
    };
    const auto begins_clause = [&](std::size_t line) { // what is put in above belongs to another one
        return line != end && (before[line].starts_with(U":ElseIf") || before[line].starts_with(U":Case"));
    };
    std::vector<int> calls = places;
    std::vector<bool> has_run(now.size() + 1); // or stood above the line, at least
    for (std::size_t line = 1; line <= end; ++line) {
        has_run[std::size_t(places[line - 1])] = true;
        const bool has_same_above = line == 1 || is_as_before(line - 1); // the header may have a new name
        if (!has_same_above || !is_as_before(line) || begins_clause(line)) continue;
        while (!has_run[std::size_t(calls[line]) - 1]) --calls[line];
    }
    return calls;
}

} // namespace zalvor
