/*
 * Cuts text into lines, counts characters through them and exchanges one run of lines for another.
 * Positions are reckoned from the table of lengths, which gives the size of the text without a
 * walk over its lines. So replace must count the lines that come and uncount those that go. It
 * hands back the latter as the change that undoes it.
 */
#include "session/text/text_lines.h"

#include "codes/err.h"

#include <algorithm>
#include <iterator>

namespace zalvor {

line_list lines_from_text(std::u32string_view text) {
    line_list lines;
    for (std::size_t from = 0, to = 0; to != text.npos; from = to + 1) {
        to = text.find(U'\n', from);
        lines.push_back(std::make_unique<text_line>(text_line{std::u32string(text.substr(from, to - from))}));
    }
    return lines;
}

line_list lines_pasted(std::u32string_view text) {
    line_list lines = lines_from_text(text);
    // The last line has no line feed behind it, so a carriage return at its end stays.
    for (std::size_t i = 0; i + 1 < lines.size(); ++i)
        if (std::u32string& line = lines[i]->text; line.ends_with(U'\r')) line.pop_back();
    return lines;
}

int text_lines::characters() const {
    int all = 0;
    for (const auto& [length, lines] : lengths_) all += (length + 1) * lines;
    return all - 1;
}

// Counted from the nearer end: in a long log that is mostly the last.
int text_lines::characters_before(text_place place) const {
    const int line = std::clamp(place.line, 0, count() - 1);
    const bool from_end = line > count() / 2;
    int passed = 0;
    for (int other = from_end ? line : 0; other < (from_end ? count() : line); ++other)
        passed += length_with_end(other);
    return (from_end ? characters() + 1 - passed : passed) + std::clamp(place.column, 0, length(line));
}

text_place text_lines::place_behind(int characters) const {
    const int all = this->characters();
    characters = std::min(characters, all);
    int line = 0, start = 0;
    if (characters > all / 2)
        for (line = count(), start = all + 1; start > characters && line > 0;) start -= length_with_end(--line);
    else
        while (start + length_with_end(line) <= characters) start += length_with_end(line++);
    return {line, std::clamp(characters - start, 0, length(line))};
}

void text_lines::count_length(const text_line& line, int lines) {
    const auto known = lengths_.try_emplace(int(line.text.size())).first;
    known->second += lines;
    // An entry of zero lines would make widest() answer a length that no line has.
    if (known->second == 0) lengths_.erase(known);
}

line_change text_lines::replace(line_change change) {
    const int now = int(change.lines.size());
    // Subtracted on both sides, since the sum of the lines could overflow an int. Nothing has
    // changed yet when this fails.
    if (count() - change.count > most - now) err_signal(err::limit);
    for (const auto& line : change.lines) count_length(*line, 1);

    const auto first = lines_.begin() + change.first;
    const int exchanged = std::min(change.count, now);
    // Three lines replaced by one: one pair is swapped here, and the other two old lines move out
    // below.
    std::swap_ranges(first, first + exchanged, change.lines.begin());
    if (now > exchanged) {
        const auto more = change.lines.begin() + exchanged;
        lines_.insert(first + exchanged, std::move_iterator(more), std::move_iterator(change.lines.end()));
        change.lines.erase(more, change.lines.end());
    } else if (change.count > exchanged) {
        const auto rest = first + exchanged, end = first + change.count;
        change.lines.insert(change.lines.end(), std::move_iterator(rest), std::move_iterator(end));
        lines_.erase(rest, end);
    }
    for (const auto& line : change.lines) count_length(*line, -1);
    return {change.first, now, std::move(change.lines)};
}

} // namespace zalvor
