// A line while it is typed: its text, the place of the cursor, and what keys do to both.
#pragma once

#include "session/terminal/keys.h"

#include <string>
#include <string_view>

namespace zalvor {

class edit_line {
    std::u32string text_, prompt_, cut_;
    std::size_t cursor_ = 0;
    std::size_t margin_ = 0; // what is left of the prompt. It may be changed like all else, but not by accident.
    bool strikes_over_ = false;

    std::size_t before(std::size_t place) const;
    std::size_t after(std::size_t place) const;
    std::size_t word_before(std::size_t place) const;
    std::size_t word_after(std::size_t place) const;
    void insert(std::u32string_view text);
    void strike(char32_t c);
    void erase(std::size_t from, std::size_t to);
    void cut(std::size_t from, std::size_t to);
    void tabulate();

  public:
    void start(std::u32string_view prompt, std::u32string_view typed, std::size_t cursor = std::u32string_view::npos);
    void type_again(std::u32string_view typed); // in place of what stands behind the prompt
    void press(key_press pressed);

    const std::u32string& text() const { return text_; } // begins with the prompt
    std::u32string_view typed() const { return std::u32string_view(text_).substr(margin_); }
    std::size_t cursor() const { return cursor_; }
};

} // namespace zalvor
