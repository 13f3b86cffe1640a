/*
 * Remembers what the terminal shows of the line and works out the characters and escape sequences
 * that bring it up to date. show() compares the new text with shown_, goes to the first difference
 * and writes from there, while at_ follows the terminal's cursor. Nothing is written here: the
 * caller must send each returned string, in order, or shown_ and at_ no longer match the screen.
 */
#include "session/terminal/line_view.h"

#include "platform/terminal.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <utility>

namespace zalvor {

namespace {

constexpr std::u32string_view clear_below = U"\x1b[J";
constexpr std::u32string_view into_next_row = U" \r"; // a terminal leaves a full row only when something follows

std::u32string move(std::size_t distance, char32_t direction) { return U"\x1b[" + utf32_digits(distance) + direction; }

} // namespace

line_view::layout::layout(std::u32string_view text, std::size_t width) : text_(text) {
    std::ranges::replace(text_, U'\t', U' '); // on the screen it is as wide as any other character
    std::size_t column = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const std::size_t columns = os_character_columns(text_[i]);
        // A wide character isn't split: at column 9 of 10 it needs two columns, and so begins the
        // next row.
        if (column + columns > width) {
            starts_.push_back(i);
            column = 0;
        }
        column += columns;
    }
    if (column == width) starts_.push_back(text.size()); // there the next character will stand
}

line_view::place line_view::layout::at(std::size_t index) const {
    // The row before the first one that starts behind the index: with starts 0, 10 and 20, index
    // 10 is in row 1, column 0.
    const auto row = std::upper_bound(starts_.begin(), starts_.end(), index) - 1;
    place p{std::size_t(row - starts_.begin()), 0};
    for (std::size_t i = *row; i < index; ++i) p.column += os_character_columns(text_[i]);
    return p;
}

std::u32string_view line_view::start(std::u32string_view prompt, int rows, int columns) {
    if (columns > 0) {
        // part_in_window() sets one row aside and needs another to show; a wide character needs
        // two columns.
        rows_ = std::size_t(std::max(rows, 2));
        width_ = std::size_t(std::max(columns, 2));
    }
    top_ = 0;
    // The prompt counts as shown already, so the next show() writes only what follows it.
    shown_ = layout(prompt, width_);
    cursor_ = prompt.size();
    at_ = shown_.at(cursor_);
    return at_fresh_row() ? into_next_row : std::u32string_view();
}

std::u32string line_view::start_again() {
    shown_ = {};
    at_ = {};
    cursor_ = 0;
    return U"\r" + std::u32string(clear_below);
}

std::u32string line_view::resize(int rows, int columns) {
    if (columns <= 0 || (std::size_t(columns) == width_ && std::size_t(rows) == rows_)) return {};
    const std::u32string text = shown_.text();
    const std::size_t cursor = cursor_;
    // Lays the same text out in the new width to find where the cursor is now. From there go()
    // climbs to the first row, so that the whole line is cleared.
    start(text, rows, columns);
    at_ = shown_.at(cursor);
    std::u32string out;
    go(out, {});
    return out + start_again();
}

void line_view::go(std::u32string& out, place to) {
    if (to.row < at_.row) out += move(at_.row - to.row, U'A');
    if (to.row > at_.row) out += move(to.row - at_.row, U'B');
    if (to.column != at_.column) {
        out += U'\r';
        // Terminals take a count of 0 as 1, so column 0 is reached by the return alone.
        if (to.column > 0) out += move(to.column, U'C');
    }
    at_ = to;
}

std::u32string_view line_view::part_in_window(const layout& whole, std::size_t& cursor) {
    const std::size_t room = rows_ - 1; // the row behind a full one must not scroll the first away
    const std::size_t row = whole.at(cursor).row;
    const bool fits = whole.rows() <= rows_;
    // Scrolls only as far as the cursor demands: with room for 9 of 30 rows and the cursor in row
    // 20, top_ 0 becomes 12, and a top_ of 15 stays.
    top_ = fits ? 0 : std::clamp(top_, row < room ? 0 : row - room + 1, std::min(row, whole.rows() - room));
    const std::size_t begin = whole.start(top_);
    const std::size_t end = fits ? whole.text().size() : whole.start(top_ + room);
    cursor -= begin;
    return std::u32string_view(whole.text()).substr(begin, end - begin);
}

std::u32string line_view::show(std::u32string_view whole, std::size_t cursor) {
    const layout all(whole, width_);
    layout now(part_in_window(all, cursor), width_);
    const std::u32string &text = now.text(), &before = shown_.text();

    const auto difference = std::mismatch(text.begin(), text.end(), before.begin(), before.end());
    std::size_t same = std::size_t(difference.first - text.begin());
    // An accent can't be rewritten without its carrier, so the common part ends before the
    // carrier.
    const auto joins = [&](const std::u32string& t) { return same < t.size() && os_character_columns(t[same]) == 0; };
    while (same > 0 && (joins(text) || joins(before))) --same;

    std::u32string out;
    if (same < text.size() || same < before.size()) {
        // A wide character may have stood in the next row where a narrow one fits, and the other way round.
        go(out, std::min(shown_.at(same), now.at(same)));
        if (same < before.size()) out += clear_below;
        out.append(text, same);
        at_ = now.at(text.size());
        // The layout puts the cursor behind a full row at the start of the next, and this takes
        // the terminal there too.
        if (same < text.size() && at_fresh_row()) out += into_next_row;
    }
    shown_ = std::move(now);
    cursor_ = cursor;
    go(out, shown_.at(cursor));
    return out;
}

std::u32string line_view::leave(std::u32string_view text) {
    // n characters take at most n + 1 rows, so the whole line fits for once and is shown without a
    // window.
    const std::size_t window = std::exchange(rows_, text.size() + 2);
    const std::u32string out = show(text, text.size());
    rows_ = window;
    return out;
}

} // namespace zalvor
