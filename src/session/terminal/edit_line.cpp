#include "session/terminal/edit_line.h"

#include "platform/terminal.h"
#include "runtime/text/unicode.h"
#include "session/display/overstrike.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr std::size_t tab_width = 8;

enum class word_part { blank, name, sign };
word_part part_of(char32_t c) {
    if (c == U' ') return word_part::blank;
    if (uc_general_category(c) <= uc_category::Lo || (c >= U'0' && c <= U'9')) return word_part::name;
    return std::u32string_view(U"_∆⍙⎕¯.").find(c) != std::u32string_view::npos ? word_part::name : word_part::sign;
}

} // namespace

void edit_line::start(std::u32string_view prompt, std::u32string_view typed, std::size_t cursor) {
    prompt_ = prompt;
    strikes_over_ = false;
    type_again(typed);
    cursor_ = margin_ + std::min(cursor, typed.size());
}

void edit_line::type_again(std::u32string_view typed) {
    text_ = prompt_;
    text_ += typed;
    margin_ = prompt_.size();
    cursor_ = text_.size();
}

// Accents and the like are one with the character that carries them.
std::size_t edit_line::before(std::size_t place) const {
    while (place > 0 && os_character_columns(text_[--place]) == 0) {
    }
    return place;
}

std::size_t edit_line::after(std::size_t place) const {
    if (place < text_.size()) ++place;
    while (place < text_.size() && os_character_columns(text_[place]) == 0) ++place;
    return place;
}

std::size_t edit_line::word_before(std::size_t place) const {
    while (place > 0 && text_[place - 1] == U' ') --place;
    if (place == 0) return 0;
    const word_part part = part_of(text_[place - 1]);
    while (place > 0 && part_of(text_[place - 1]) == part) --place;
    return place;
}

std::size_t edit_line::word_after(std::size_t place) const {
    if (place == text_.size()) return place;
    const word_part part = part_of(text_[place]);
    while (place < text_.size() && part_of(text_[place]) == part) ++place;
    while (place < text_.size() && text_[place] == U' ') ++place;
    return place;
}

void edit_line::insert(std::u32string_view text) {
    text_.insert(cursor_, text);
    margin_ = std::min(margin_, cursor_);
    cursor_ += text.size();
}

void edit_line::strike(char32_t c) {
    char32_t& place = text_[cursor_];
    const char32_t combined = c == U' ' ? c : sess_overstrike_combine(place, c);
    place = combined != 0 ? combined : c;
    margin_ = std::min(margin_, cursor_++);
}

void edit_line::erase(std::size_t from, std::size_t to) {
    if (from >= to) return;
    text_.erase(from, to - from);
    margin_ = std::min(margin_, from);
    cursor_ = from;
}

void edit_line::cut(std::size_t from, std::size_t to) {
    if (from >= to) return;
    cut_ = text_.substr(from, to - from);
    erase(from, to);
}

void edit_line::tabulate() {
    cursor_ = (cursor_ / tab_width + 1) * tab_width;
    if (cursor_ > text_.size()) text_.resize(cursor_, U' ');
}

void edit_line::press(key_press pressed) {
    switch (pressed.what) {
    case terminal_key::character:
        if (strikes_over_ && cursor_ < text_.size()) return strike(pressed.character);
        return insert({&pressed.character, 1});
    case terminal_key::tab: return tabulate();
    case terminal_key::left: cursor_ = before(cursor_); break;
    case terminal_key::right: cursor_ = after(cursor_); break;
    case terminal_key::word_left: cursor_ = word_before(cursor_); break;
    case terminal_key::word_right: cursor_ = word_after(cursor_); break;
    case terminal_key::home: cursor_ = cursor_ > margin_ ? margin_ : 0; break;
    case terminal_key::end: cursor_ = text_.size(); break;
    case terminal_key::erase: return erase(std::max(margin_, before(cursor_)), cursor_);
    case terminal_key::remove:
    case terminal_key::remove_or_end: return erase(cursor_, after(cursor_));
    case terminal_key::erase_word: return cut(std::max(margin_, word_before(cursor_)), cursor_);
    case terminal_key::cut_before: return cut(margin_, cursor_);
    case terminal_key::cut_after: return cut(cursor_, text_.size());
    case terminal_key::put_back: return insert(cut_);
    case terminal_key::strike_over: strikes_over_ = !strikes_over_; break;
    default: break;
    }
}

} // namespace zalvor
