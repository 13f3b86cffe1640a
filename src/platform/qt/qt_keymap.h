// Which key of the desktop's keyboard types a character.
#pragma once

#include <string>

namespace zalvor::qt {

std::u32string key_for_character(char32_t c);

} // namespace zalvor::qt
