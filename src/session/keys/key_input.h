// The characters of a stream as key codes, and the log of them that the debug flag K asks for.
#pragma once

#include "session/keys/key_commands.h"

namespace zalvor {

key_code trans_code_of_character(char32_t c); // `unbound`: it is to be passed over

// Into the file apllog, if the log is kept: each code with its time.
void trans_log_key(key_code code);
void trans_log_line(std::u32string_view typed); // and the Enter that ends it

} // namespace zalvor
