// Keys that people on Linux know from other programs, such as Ctrl+C. They work in windows only. What key_commands.inc
// or the user has given to a key comes first, and so does the text that a function key has by ⎕PFKEY.
#pragma once

#include "session/keys/key_commands.h"

namespace zalvor {

key_code sess_key_in_window(keystroke pressed);     // or `unbound`
std::u32string sess_window_key_text(key_code code); // its key among these; empty: it has none
std::u32string sess_menu_key_text(key_code code);   // as menus write it: "Ctrl+C"; empty when it has no key
std::u32string sess_all_key_texts(key_code code);   // "Enter, F10": whatever does it in a window

} // namespace zalvor
