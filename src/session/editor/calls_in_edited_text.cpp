#include "session/editor/calls_in_edited_text.h"

#include "core/functions/function.h"
#include "session/display/source_text.h"

#include <algorithm>
#include <deque>
#include <map>
#include <numeric>
#include <ranges>
#include <span>

namespace zalvor {

namespace {

// Which other structures around a line change.
std::vector<std::u32string> without_indentation(std::vector<std::u32string> lines) {
    for (std::u32string& line : lines) line.erase(0, line.find_first_not_of(U' '));
    return lines;
}

constexpr int line_is_gone = -1;

int take_first(std::deque<int>& lines) {
    if (lines.empty()) return line_is_gone;
    const int first = lines.front();
    lines.pop_front();
    return first;
}

// Or changed: they stay as far from the nearest line that is still there.
void place_lines_that_are_gone(std::vector<int>& places, int lowest, int highest) {
    for (std::size_t begin = 1, end; begin < places.size(); begin = end + 1) {
        for (end = begin; places[end] == line_is_gone;) ++end;
        for (std::size_t line = begin; line < end; ++line) {
            const int from_above = int(line - begin) + 1, from_below = int(end - line);
            const int place = from_above <= from_below ? places[begin - 1] + from_above : places[end] - from_below;
            places[line] = std::clamp(place, lowest, highest);
        }
    }
}

} // namespace

std::vector<int> tfn_lines_after_edit(held old_function, held new_function) {
    const std::vector<std::u32string> before = without_indentation(disp_function_lines(old_function)),
                                      now = without_indentation(disp_function_lines(new_function));
    std::vector<int> places(before.size() + 1); // with that of the end
    std::iota(places.begin(), places.end(), 0);
    if (now.empty()) return places;
    const auto backwards = [](auto from, auto to) { return std::ranges::subrange(from, to) | std::views::reverse; };
    const auto first = std::ranges::mismatch(before, now);
    const auto last = std::ranges::mismatch(backwards(first.in1, before.end()), backwards(first.in2, now.end()));

    constexpr int behind_header = 1;
    const int changed_from = std::max(int(first.in1 - before.begin()), behind_header),
              changed_to = std::max(int(last.in1.base() - before.begin()), behind_header),
              changed_to_now = std::max(int(last.in2.base() - now.begin()), behind_header);
    std::map<std::u32string_view, std::deque<int>> lines_now;
    for (int line = changed_from; line < changed_to_now; ++line) lines_now[now[line]].push_back(line);
    for (int line = changed_from; line < changed_to; ++line) places[line] = take_first(lines_now[before[line]]);
    for (int& place : std::span(places).subspan(changed_to)) place += changed_to_now - changed_to;
    place_lines_that_are_gone(places, changed_from, changed_to_now);
    return places;
}

calls_keep_their_lines::calls_keep_their_lines() { tfn_calls_follow_lines = true; }
calls_keep_their_lines::~calls_keep_their_lines() { tfn_calls_follow_lines = false; }

} // namespace zalvor
