// One key as it was pressed, whoever saw it: a window, a terminal or a remote client.
#pragma once

#include <cstdint>
#include <string>

namespace zalvor {

// The numbers that APL code sees. Letters and digits have the codes of their capitals: key_of('A').
// clang-format off
enum class key : std::uint8_t {
    none = 0, left_button = 1, right_button = 2, cancel = 3, middle_button = 4,
    backspace = 8, tab = 9, clear = 12, enter = 13, shift = 16, control = 17, alt = 18, pause = 19, caps_lock = 20,
    escape = 27, space = 32, page_up = 33, page_down = 34, end = 35, home = 36,
    left = 37, up = 38, right = 39, down = 40, print_screen = 44, insert = 45, del = 46, help = 47,
    left_system = 91, right_system = 92, context_menu = 93,
    pad_0 = 96, pad_9 = 105, pad_times = 106, pad_plus = 107, pad_minus = 109, pad_point = 110, pad_divide = 111,
    f1 = 112, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f24 = 135, num_lock = 144, scroll_lock = 145,
    semicolon = 186, equals = 187, comma = 188, minus = 189, period = 190, slash = 191, backquote = 192,
    left_bracket = 219, backslash = 220, right_bracket = 221, quote = 222, angle_bracket = 226,
};
// clang-format on
constexpr key key_of(char capital_or_digit) { return key(capital_or_digit); }

struct shift_state {
    bool shift = false, control = false, alt = false;
    bool operator==(const shift_state&) const = default;
    int number() const { return shift + 2 * control + 4 * alt; }
    static shift_state of(int number) { return {bool(number & 1), bool(number & 2), bool(number & 4)}; }
};

struct keystroke {
    key code = key::none; // also when only the character is known, as from a terminal or an input method
    shift_state shift = {};
    char32_t character = 0; // that it types, if any
    bool operator==(const keystroke&) const = default;
};

// As users read it: "Control+Shift+A"; "(None)" for no key.
std::u32string ctl_hotkey_text(keystroke pressed);

} // namespace zalvor
