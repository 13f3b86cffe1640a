// A line while it is typed on a terminal: a text of one line behind a prompt, which stays unless one goes there on
// purpose.
#pragma once

#include "session/text/input_line.h"
#include "session/text/text_edit.h"

#include <string>
#include <string_view>

namespace zalvor {

class edit_line {
    edited_text text_;
    std::u32string prompt_;
    int margin_ = 0; // what is left of the prompt. It may be changed like all else, but not by accident.

    int column() const { return text_.cursor.column; }
    bool joins(int column) const; // an accent or the like, which is one with the character that carries it
    void set(std::u32string_view text, int column);
    void tabulate();

  public:
    edit_line();
    // The cursor's place is counted from the first typed character.
    void start(std::u32string_view prompt, std::u32string_view typed, std::size_t cursor = std::u32string_view::npos);
    void type_again(std::u32string_view typed); // in place of what stands behind the prompt
    void press(key_code code);
    void cut_over(key_code move); // cuts out what the cursor passes by this movement

    const std::u32string& text() const { return text_.lines.text(0); } // begins with the prompt
    std::u32string_view typed() const { return std::u32string_view(text()).substr(std::size_t(margin_)); }
    std::size_t cursor() const { return std::size_t(column()); }
};

} // namespace zalvor
