// The screen's side of a line that is being typed: which text brings the rows of the terminal up to date.
#pragma once

#include <compare>
#include <string>
#include <string_view>
#include <vector>

namespace zalvor {

class line_view {
    struct place {
        std::size_t row = 0, column = 0;
        auto operator<=>(const place&) const = default;
    };
    // Where the characters of a text stand. The terminal goes on in the next row by itself.
    class layout {
        std::vector<std::size_t> starts_{0}; // of each row
        std::u32string text_;

      public:
        layout() = default;
        layout(std::u32string_view text, std::size_t width);
        const std::u32string& text() const { return text_; }
        std::size_t rows() const { return starts_.size(); }
        std::size_t start(std::size_t row) const { return row < rows() ? starts_[row] : text_.size(); }
        place at(std::size_t index) const;
    };

    std::size_t rows_ = 24, width_ = 80;
    layout shown_;
    std::size_t cursor_ = 0; // in the shown text
    place at_;               // of the terminal's cursor, from the line's first row
    std::size_t top_ = 0;    // the first row shown of a line that is higher than the window

    void go(std::u32string& out, place to);
    std::u32string_view part_in_window(const layout& whole, std::size_t& cursor);

  public:
    // Each answers what is to be written to the terminal.
    std::u32string_view start(std::u32string_view prompt, int rows, int columns); // the prompt stands there already
    std::u32string start_again();                 // clears the cursor's row and all below: the line will begin there
    std::u32string resize(int rows, int columns); // the terminal has broken the rows anew
    std::u32string show(std::u32string_view text, std::size_t cursor); // the whole line, with its prompt
    std::u32string leave(std::u32string_view text);                    // all of it, and the cursor behind it
    bool at_fresh_row() const { return at_.column == 0 && at_.row > 0; }
};

} // namespace zalvor
