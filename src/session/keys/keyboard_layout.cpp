/*
 * Tells which key types a character, asking the desktop's keyboard before the user's own choices,
 * and whether to warn a user who seems to have no way to type APL.
 */
#include "session/keys/keyboard_layout.h"

#include "platform/windows/input.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/session_options.h"
#include "runtime/settings/settings.h"
#include "session/keys/key_commands.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr char right_alt_setting[] = "RightAltTypesSymbols";

} // namespace

std::u32string sess_key_for_char(char32_t c) {
    if (std::u32string key = os_key_for_character(c); !key.empty()) return key;
    const auto chosen = std::ranges::find(charkey_table, key_code(c), &keycmd_row::code);
    return chosen == charkey_table.end() ? U"" : ctl_hotkey_text(chosen->chosen);
}

bool sess_keyboard_check_warning() {
    constexpr char32_t iota = U'⍳';
    // The setting for the right Alt key counts by being there, whatever its value, so an answer of
    // no also ends the warning.
    if (cfg_get_int("IgnoreKeyboardWarning", 0) != 0 || cfg_get_setting(right_alt_setting)) return false;
    // One character, ⍳, stands for them all, and a single key chosen for any character is enough.
    return charkey_table.empty() && sess_key_for_char(iota).empty();
}

void sess_type_symbols_with_right_alt(bool wanted) {
    cfg_set_int(right_alt_setting, wanted);
    cfg_load_trace_options();
}

} // namespace zalvor
