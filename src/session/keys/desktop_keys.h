// Keys that only windows have, for commands without one of their own: what hands on Linux know. What the user has
// chosen, and the text of a function key, come first.
#pragma once

#include "session/keys/key_commands.h"

namespace zalvor {

key_code sess_key_in_window(keystroke pressed);     // or `unbound`
std::u32string sess_window_key_text(key_code code); // empty when it has no key
std::u32string sess_menu_key_text(key_code code);   // as menus write it: "Ctrl+C"; empty when it has no key
std::u32string sess_all_key_texts(key_code code);   // "Enter, F10": whatever does it in a window

} // namespace zalvor
