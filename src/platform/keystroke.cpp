/*
 * Builds the text that shows a hotkey, such as Control+Shift+F5. ctl_hotkey_text puts the
 * modifiers in a fixed order and key_name adds the key, computing the names of numbered keys,
 * digits and letters and looking up the rest in key_names.
 */
#include "platform/keystroke.h"

#include <algorithm>
#include <utility>

namespace zalvor {

namespace {

// clang-format off
constexpr std::pair<key, std::u32string_view> key_names[] = {
    {key::backspace, U"Back"}, {key::tab, U"Tab"}, {key::clear, U"Clear"}, {key::enter, U"Enter"}, {key::pause, U"Pause"},
    {key::cancel, U"Break"}, {key::caps_lock, U"Caps lock"}, {key::escape, U"Esc"}, {key::space, U"Space"},
    {key::page_up, U"Page up"}, {key::page_down, U"Page down"}, {key::end, U"End"}, {key::home, U"Home"},
    {key::left, U"Left"}, {key::up, U"Up"}, {key::right, U"Right"}, {key::down, U"Down"},
    {key::print_screen, U"Print screen"}, {key::insert, U"Insert"}, {key::del, U"Delete"}, {key::help, U"Help"},
    {key::left_system, U"Left super"}, {key::right_system, U"Right super"}, {key::context_menu, U"Menu"},
    {key::pad_times, U"Num *"}, {key::pad_plus, U"Num +"}, {key::pad_minus, U"Num -"}, {key::pad_point, U"Num ."},
    {key::pad_divide, U"Num /"}, {key::num_lock, U"Num lock"}, {key::scroll_lock, U"Scroll lock"},
    {key::semicolon, U";"}, {key::equals, U"="}, {key::comma, U","}, {key::minus, U"-"}, {key::period, U"."},
    {key::slash, U"/"}, {key::backquote, U"`"}, {key::left_bracket, U"["}, {key::backslash, U"\\"},
    {key::right_bracket, U"]"}, {key::quote, U"'"}, {key::angle_bracket, U"<"}};
// clang-format on

std::u32string key_name(key code) {
    const auto numbered = [](std::u32string name, int number) {
        // to_string gives ASCII digits, whose codes are the same in UTF-32, so they can be
        // appended one by one.
        for (const char digit : std::to_string(number)) name += digit;
        return name;
    };
    const auto within = [code](key first, key last) { return code >= first && code <= last; };
    // Relies on consecutive codes from f1 to f24: the one 4 above f1 becomes F5.
    if (within(key::f1, key::f24)) return numbered(U"F", int(code) - int(key::f1) + 1);
    if (within(key::pad_0, key::pad_9)) return numbered(U"Num ", int(code) - int(key::pad_0));
    // For digits and letters the key code serves as the character itself.
    if (within(key_of('0'), key_of('9')) || within(key_of('A'), key_of('Z'))) return {char32_t(code)};
    const auto found = std::ranges::find(key_names, code, &std::pair<key, std::u32string_view>::first);
    // A key without a name gives empty text, not a failure.
    return std::u32string(found == std::end(key_names) ? U"" : found->second);
}

} // namespace

std::u32string ctl_hotkey_text(keystroke pressed) {
    std::u32string text;
    if (pressed.shift.alt) text += U"Alt+";
    if (pressed.shift.control) text += U"Control+";
    if (pressed.shift.shift) text += U"Shift+";
    text += key_name(pressed.code);
    // The text is empty only when there is neither a modifier nor a named key; Control with an
    // unnamed key gives "Control+".
    return text.empty() ? U"(None)" : text;
}

} // namespace zalvor
