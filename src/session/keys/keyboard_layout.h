// Which key types a character: on the desktop's keyboard, or by the user's own choice.
#pragma once

#include <string>

namespace zalvor {

std::u32string sess_key_for_char(char32_t c); // as users read it; empty when no key does

// For a session that begins with a window: this user can't type APL, and hasn't said yet what is to be done about it.
bool sess_keyboard_check_warning();
void sess_type_symbols_with_right_alt(bool wanted); // from now on

} // namespace zalvor
