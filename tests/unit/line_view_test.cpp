// Lines are edited on a small terminal of our own; afterwards the screen must look as if they had been typed at once.
#include "platform/terminal.h"
#include "runtime/text/utf.h"
#include "session/terminal/edit_line.h"
#include "session/terminal/line_view.h"

#include <gtest/gtest.h>
#include <random>
#include <utility>
#include <vector>

namespace zalvor {

namespace {

const std::u32string prompt(6, U' ');

// Keeps a string for each cell, so a character and its combining marks stay together. A wide
// character fills two cells, the right one marked as covered. The cursor may stand one column
// behind the last while a full row waits.
class small_terminal {
    static constexpr char32_t covered = 0; // the right half of a wide character
    std::size_t width_, row_ = 0, column_ = 0;
    std::vector<std::vector<std::u32string>> cells_;

    // On the last row the screen scrolls: the top row is lost and a blank one comes in below, so
    // the number of rows stays the same.
    void next_row() {
        column_ = 0;
        if (++row_ < cells_.size()) return;
        row_ = cells_.size() - 1;
        cells_.erase(cells_.begin());
        cells_.emplace_back(width_, U" ");
    }
    void put(char32_t c) {
        const std::size_t columns = os_character_columns(c);
        if (columns == 0) {
            // At the start of a row there is no character to the left that could take the mark, so
            // it is dropped.
            if (column_ == 0) return;
            std::size_t base = column_ - 1;
            // Behind a wide character the cell to the left is its covered half, and the mark
            // belongs one further left. With 漢 in columns 4 and 5 and the cursor at 6, base goes
            // from 5 to 4.
            if (cells_[row_][base] == std::u32string(1, covered)) --base;
            cells_[row_][base] += c;
            return;
        }
        // At width 7 a wide character at column 6 does not fit and goes to the next row, while a
        // narrow one fills the row and leaves column_ at 7.
        if (column_ + columns > width_) next_row(); // and not before: a full row waits for what follows
        cells_[row_][column_] = c;
        if (columns == 2) cells_[row_][column_ + 1] = covered;
        column_ += columns;
    }
    void control(char32_t command, std::size_t n) {
        // Behind a full row column_ equals width_, which is no cell. Commands count from the last
        // column instead, so at width 7 column 7 becomes 6.
        column_ = std::min(column_, width_ - 1);
        switch (command) {
        // The row is unsigned, so the step is cut to what lies above; otherwise it would wrap
        // round to a huge number.
        case U'A': row_ -= std::min(n, row_); break;
        case U'B': row_ = std::min(row_ + n, cells_.size() - 1); break;
        case U'C': column_ = std::min(column_ + n, width_ - 1); break;
        case U'J':
            std::fill(cells_[row_].begin() + std::ptrdiff_t(column_), cells_[row_].end(), U" ");
            for (std::size_t row = row_ + 1; row < cells_.size(); ++row) cells_[row].assign(width_, U" ");
            break;
        default: ADD_FAILURE() << "unknown sequence";
        }
    }

  public:
    small_terminal(std::size_t rows, std::size_t width)
        : width_(width), cells_(rows, std::vector<std::u32string>(width, U" ")) {}

    void write(std::u32string_view text) {
        for (std::size_t i = 0; i < text.size(); ++i) {
            if (text[i] == U'\r') {
                column_ = 0;
            } else if (text[i] == U'\x1b') {
                std::size_t n = 0;
                // Steps over the escape and the bracket, then reads the digits: 12 gives 1 and
                // then 12. Afterwards i stands on the command letter, and the outer loop passes
                // it. A sequence must be complete within one write, as nothing of it is kept
                // between calls.
                for (i += 2; text[i] >= U'0' && text[i] <= U'9'; ++i) n = n * 10 + (text[i] - U'0');
                control(text[i], n);
            } else {
                put(text[i]);
            }
        }
    }
    std::pair<std::size_t, std::size_t> cursor() const { return {row_, column_}; }
    // Gives the character without its marks. The cursor has to stand on a cell, not behind a full
    // row.
    char32_t under_cursor() const { return cells_[row_][column_][0]; }
    std::string screen() const {
        std::u32string all;
        for (const auto& row : cells_) {
            for (const std::u32string& cell : row) all += cell;
            all += U'\n';
        }
        std::erase(all, covered);
        return utf8_from_utf32(all);
    }
};

TEST(line_view, any_keys_leave_the_screen_of_the_line_that_stands_there) {
    constexpr key_code keys[] = {U'a',
                                 U'⍝',
                                 U'漢',
                                 U'\u0301',
                                 keycmd::left_character,
                                 keycmd::left_character,
                                 keycmd::right_character,
                                 keycmd::left_word,
                                 keycmd::right_word,
                                 keycmd::left_limit,
                                 keycmd::right_limit,
                                 keycmd::tab,
                                 keycmd::destructive_backspace,
                                 keycmd::delete_item,
                                 keycmd::paste,
                                 keycmd::paste,
                                 keycmd::toggle_insert};
    // These go to cut_over and not to press. With 17 entries in keys, a draw of 17 or 18 takes one
    // of these two.
    constexpr key_code cuts[] = {keycmd::left_word, keycmd::right_limit};
    // One generator with a fixed seed serves all windows in turn, so a change to one window's
    // steps changes the keys of those after it.
    std::mt19937 random(1);
    constexpr struct {
        std::size_t rows, width;
    } windows[] = {{60, 7}, {60, 10}, {60, 31}, {3, 11}};
    // Sixty rows are taken as room for the whole line. With three rows only a part can be seen, so
    // during the steps that window is checked only for the character under the cursor.
    for (const auto [rows, width] : windows) {
        small_terminal terminal(rows, width);
        edit_line line;
        line_view view;
        // At width 7 the six blanks and the a fill the first row exactly, so the view has to deal
        // with a full row from the start.
        line.start(prompt, U"a漢bc漢漢漢");
        terminal.write(prompt);
        terminal.write(view.start(prompt, int(rows), int(width)));
        for (int i = 0; i < 3000; ++i) {
            if (const auto which = random() % (std::size(keys) + std::size(cuts)); which < std::size(keys))
                line.press(keys[which]);
            else
                line.cut_over(cuts[which - std::size(keys)]);
            // Repeated pastes would make the line grow without end. At width 7, 200 narrow
            // characters already take 29 rows.
            if (line.text().size() > 200) line.type_again(U"");
            terminal.write(view.show(line.text(), line.cursor()));
            const auto where = [&, width = width] {
                return "after key " + std::to_string(i) + " at width " + std::to_string(width);
            };

            const char32_t next = line.cursor() < line.text().size() ? line.text()[line.cursor()] : U' ';
            // A combining mark shares the cell of its base, and under_cursor gives the base, so
            // there is nothing to compare.
            if (os_character_columns(next) == 0) continue;
            ASSERT_EQ(terminal.under_cursor(), next) << where();
            if (rows < 60) continue; // a part of the line
            small_terminal expected(rows, width), up_to_cursor(rows, width);
            expected.write(line.text());
            ASSERT_EQ(terminal.screen(), expected.screen()) << where();
            // The next character is written too and its width taken off again. Without it, seven
            // narrow characters at width 7 would leave the cursor at row 0, column 7, but it
            // belongs at row 1, column 0.
            up_to_cursor.write(line.text().substr(0, line.cursor()) + next);
            auto place = up_to_cursor.cursor();
            place.second -= os_character_columns(next);
            ASSERT_EQ(terminal.cursor(), place) << where();
        }
        // After leaving, output must go on directly behind the line, wherever the cursor stood in
        // it. The full stop shows where it lands, and this is compared for the window of three
        // rows too.
        terminal.write(view.leave(line.text()));
        small_terminal expected(rows, width);
        expected.write(line.text() + U'.');
        terminal.write(U".");
        EXPECT_EQ(terminal.screen(), expected.screen());
    }
    ed_habits.inserts = true; // of all texts
}

} // namespace

} // namespace zalvor
