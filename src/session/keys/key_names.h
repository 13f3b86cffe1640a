// Keys and input codes as text: as APL code writes them ('ER', 'F3', 'a'), and as users read them (Shift+Delete).
#pragma once

#include "memory/regs.h"
#include "session/keys/key_commands.h"

#include <optional>

namespace zalvor {

// As APL code writes them.
std::optional<key_code> trans_parse_key_name(std::u32string_view name);
std::u32string trans_key_text(key_code code); // empty when it has no name

held io_keycode_to_text(key_code code); // a scalar for a character
key_code io_keycode_from_text(held name);

// As users read them: the key of a command, which is given by its code, or by its name such as 'ER'.
enum class key_binding { chosen = 1, usual, either }; // the user's own; the built-in one; the first of these two
std::u32string sess_command_key_text(key_code code, key_binding which);
std::u32string sess_key_text_for_name(std::u32string_view name); // key_binding::either; empty when it has no key

} // namespace zalvor
