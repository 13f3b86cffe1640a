// Keys on the line that is being typed, in the log or on a terminal. The cursor stays on its line.
#pragma once

#include "session/keys/key_commands.h"

#include <string>

namespace zalvor {

struct edited_text;

bool ed_input_line_key(edited_text& text, key_code code); // false: it means nothing there

inline std::u32string ed_cut_off; // what was cut from a line last, to be put back

int sess_prompt_column();         // where typing begins
std::u32string le_blank_prompt(); // in front of the further lines of what is typed as one

} // namespace zalvor
