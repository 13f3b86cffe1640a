// Keyboard commands. Whatever a key does besides typing a character has a negative number and mostly a name of two
// letters. This is the one table of them, with their usual keys and those that the user has chosen.
#pragma once

#include "platform/keystroke.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace zalvor {

using key_code = std::int32_t; // a character, or one of these

namespace keycmd {
enum : key_code {
#define COMMAND(identifier, name, number, ...) identifier = number,
#include "session/keys/key_commands.inc"
#undef COMMAND
    function_key_0 = -256, // F1 is -257, and so on
    mode_key_0 = -512,     // M1 is -513, and so on
    as_it_is = -87022,     // the next code is not to be translated
    unbound = -87024,
    no_key = 32767, // none was pressed; no character, though it is positive
};
} // namespace keycmd

namespace held_with {
constexpr shift_state none{}, shift{.shift = true}, alt{.alt = true}, ctrl{.control = true},
    ctrl_shift{.shift = true, .control = true};
}

struct keycmd_row {
    // bindable: the user may choose its key; hidden: the options don't list it; character: it types one; navigation: it
    // only moves the cursor, selects or copies.
    enum flag : unsigned { fixed = 0, bindable = 1, hidden = 2, character = 8, navigation = 16 };
    std::u32string_view name;
    key_code code;
    std::u32string description;
    unsigned flags = fixed;
    keystroke usual = {}, chosen = {};
};

std::span<keycmd_row> keycmd_table();         // in the order in which they are listed; `chosen` may be changed
inline std::vector<keycmd_row> charkey_table; // keys that the user has chosen for characters
inline bool ctrl_xcv_fallback = true;         // Ctrl+X, C and V type nothing, so that they may cut, copy and paste

// These give null when there is no such row.
const keycmd_row* sess_keycmd_row_by_code(key_code code);
const keycmd_row* sess_keycmd_row_by_name(std::u32string_view name);
const keycmd_row* sess_keycmd_default_row_for_key(keystroke pressed);
const keycmd_row* sess_shortcut_entry(keystroke pressed); // the user's choice comes first
const keycmd_row* sess_charkey_for_key(keystroke pressed);

key_code sess_command_for_key(keystroke pressed); // or `unbound`

bool sess_only_looks(key_code code); // it changes nothing, so it can be served while APL computes
bool sess_selects(key_code code);    // text, from the cursor on or all of it

} // namespace zalvor
