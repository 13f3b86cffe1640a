#include "session/keys/keyboard_layout.h"

#include "platform/windows/input.h"
#include "runtime/settings/settings.h"
#include "session/keys/key_commands.h"

#include <algorithm>

namespace zalvor {

std::u32string sess_key_for_char(char32_t c) {
    if (std::u32string key = os_key_for_character(c); !key.empty()) return key;
    const auto chosen = std::ranges::find(charkey_table, key_code(c), &keycmd_row::code);
    return chosen == charkey_table.end() ? U"" : ctl_hotkey_text(chosen->chosen);
}

std::u32string sess_keyboard_check_warning() {
    constexpr char32_t iota = U'⍳';
    if (cfg_get_int("IgnoreKeyboardWarning", 0) != 0 || !sess_key_for_char(iota).empty()) return {};
    return U"The currently selected keyboard does not seem to support the entry of APL symbols.\n\n"
           U"To type APL characters, add the layout \"APL\" to the keyboard layouts of your desktop.";
}

} // namespace zalvor
