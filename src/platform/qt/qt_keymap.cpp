/*
 * Answers which key types a character by reading the X server's keyboard mapping into a table from
 * characters to key descriptions. The table is built at the first question, over a connection that
 * is closed again afterwards, and then kept. A later change of the keyboard layout therefore does
 * not show in the answers.
 */
#include "platform/qt/qt_keymap.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <memory>
#include <xcb/xcb.h>

namespace zalvor::qt {

namespace {

// Characters whose keys have a name that is older than their number. Latin letters and signs have their own.
const std::map<xcb_keysym_t, char32_t> old_names = {
    {0x08BC, U'≤'}, {0x08BD, U'≠'}, {0x08BE, U'≥'}, {0x08DC, U'∩'}, {0x08DD, U'∪'}, {0x08DA, U'⊂'},
    {0x08DB, U'⊃'}, {0x08DE, U'∧'}, {0x08DF, U'∨'}, {0x08FB, U'←'}, {0x08FC, U'↑'}, {0x08FD, U'→'},
    {0x08FE, U'↓'}, {0x0BA8, U'∨'}, {0x0BA9, U'∧'}, {0x0BC0, U'¯'}, {0x0BC2, U'⊥'}, {0x0BC3, U'∩'},
    {0x0BC4, U'⌊'}, {0x0BCA, U'∘'}, {0x0BCC, U'⎕'}, {0x0BCE, U'⊤'}, {0x0BCF, U'○'}, {0x0BD3, U'⌈'},
    {0x0BD6, U'∪'}, {0x0BD8, U'⊃'}, {0x0BDA, U'⊂'}, {0x0BDC, U'⊣'}, {0x0BFC, U'⊢'}};

// From 0x01000000 on, a symbol is that number plus the code point, so 0x01002260 is U+2260, '≠'. 0
// stands for a symbol with no known character.
char32_t character_of(xcb_keysym_t symbol) {
    constexpr xcb_keysym_t by_number = 0x01000000, last_latin = 0xFF;
    if (symbol >= by_number) return char32_t(symbol - by_number);
    if (symbol <= last_latin) return char32_t(symbol);
    const auto found = old_names.find(symbol);
    return found == old_names.end() ? 0 : found->second;
}

// A key's symbols: plain and with Shift, for the first layout and for the second one; then the same with AltGr.
constexpr const char32_t* ways[] = {U"",       U"Shift+",       U"",       U"Shift+",
                                    U"AltGr+", U"AltGr+Shift+", U"AltGr+", U"AltGr+Shift+"};
// Ways 2, 3, 6 and 7.
bool is_second_layout(int way) { return way % 4 >= 2; }

template <class T> using answer = std::unique_ptr<T, decltype(&std::free)>;

std::map<char32_t, std::u32string> read_keys() {
    std::map<char32_t, std::u32string> keys;
    const std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> x(xcb_connect(nullptr, nullptr), xcb_disconnect);
    if (xcb_connection_has_error(x.get())) return keys;
    const xcb_setup_t& setup = *xcb_get_setup(x.get());
    const int count = setup.max_keycode - setup.min_keycode + 1;
    const auto asked = xcb_get_keyboard_mapping(x.get(), setup.min_keycode, std::uint8_t(count));
    const answer<xcb_get_keyboard_mapping_reply_t> mapping(xcb_get_keyboard_mapping_reply(x.get(), asked, nullptr),
                                                           std::free);
    if (!mapping) return keys;
    const int width = mapping->keysyms_per_keycode;
    const xcb_keysym_t* const symbols = xcb_get_keyboard_mapping_keysyms(mapping.get());
    // `try_emplace` keeps the first entry, so this must be the outer loop: a character found plain
    // on one key is not replaced by an AltGr way on another.
    for (int way = 0; way < std::min<int>(width, std::size(ways)); ++way) // the shortest way comes first
        for (int key = 0; key < count; ++key) {
            // A key is called by its plain symbol in the first layout, whichever way is being
            // read: 'q' becomes "Q", and way 5 on it "AltGr+Shift+Q".
            char32_t label = character_of(symbols[key * width]);
            if (label >= U'a' && label <= U'z') label -= U'a' - U'A';
            // This leaves out the space bar and keys whose plain symbol has no known character.
            if (label <= U' ') continue;
            const char32_t* const layout = is_second_layout(way) ? U" (second layout)" : U"";
            keys.try_emplace(character_of(symbols[key * width + way]), std::u32string(ways[way]) + label + layout);
        }
    return keys;
}

} // namespace

std::u32string key_for_character(char32_t c) {
    // If the display could not be read, the table stays empty and each answer is an empty string.
    static const std::map<char32_t, std::u32string> keys = read_keys();
    const auto found = keys.find(c);
    return found == keys.end() ? U"" : found->second;
}

} // namespace zalvor::qt
