// Which key types a character: on the desktop's keyboard, or by the user's own choice.
#pragma once

#include <string>

namespace zalvor {

std::u32string sess_key_for_char(char32_t c); // as users read it; empty when no key does

// For a session that begins with a window: what to tell a user who cannot type APL. Empty for anybody else, and for one
// who wants to hear no more of it.
std::u32string sess_keyboard_check_warning();

} // namespace zalvor
