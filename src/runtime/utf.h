// Conversions between UTF-8 (files, terminal, settings), UTF-16 (names, messages) and UTF-32 (typed lines).
// Malformed input becomes U+FFFD; surrogates combine only with their partner.
#pragma once

#include <string>
#include <string_view>

namespace zalvor {

std::u16string utf16_from_utf8(std::string_view text);
std::u32string utf32_from_utf8(std::string_view text);
std::string utf8_from_utf16(std::u16string_view text);
std::string utf8_from_utf32(std::u32string_view text);
std::u32string utf32_from_utf16(std::u16string_view text);
std::u16string utf16_from_utf32(std::u32string_view text);
void utf8_append(std::string& to, char32_t c);

} // namespace zalvor
