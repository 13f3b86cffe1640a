// The keys that the user has chosen for commands and characters, as the settings keep them.
#pragma once

#include "session/keys/key_commands.h"

namespace zalvor {

// Also the keys of characters, which only the settings file can give. The first use of keycmd_table calls it.
void sess_load_shortcuts();
void sess_save_shortcuts();

// All rows with the code get the key. No key: only the usual one is left.
void sess_choose_key(key_code command, keystroke pressed);
// Says which other command has this key, with " (and others)" behind it if there are several; "<nothing>" for none.
std::u32string sess_shortcuts_conflicts(key_code command, keystroke pressed);
std::u32string sess_shortcuts_help_text(); // a line for each command that has a key: name, description and key

} // namespace zalvor
