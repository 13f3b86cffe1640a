// The letter that a caption marks with &, and that chooses what it stands on.
#pragma once

#include <string>

namespace zalvor {

char32_t swin_mnemonic_of(const std::u32string& caption); // a capital; 0: it marks none
std::u32string swin_without_mnemonic(std::u32string caption);

} // namespace zalvor
