// Captions mark the letter that chooses them with &; && stands for the sign itself.
#pragma once

#include <string>

namespace zalvor {

char32_t swin_mnemonic_of(const std::u32string& caption); // a capital; 0: it marks none
std::u32string swin_without_mnemonic(std::u32string caption);

} // namespace zalvor
