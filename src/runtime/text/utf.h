// Conversions between UTF-8 (files, terminal, settings), UTF-16 (names, messages) and UTF-32 (typed lines).
// Malformed input becomes U+FFFD; surrogates combine only with their partner.
#pragma once

#include <concepts>
#include <cstdint>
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
void utf8_append(std::string& to, std::u32string_view text);
void utf16_append(std::u16string& to, char32_t c);

// A whole number in digits.
std::u16string utf16_digits(std::integral auto number) { return utf16_from_utf8(std::to_string(number)); }
std::u32string utf32_digits(std::integral auto number) { return utf32_from_utf8(std::to_string(number)); }

// One character at a time, of up to six bytes: 320 ⎕DR 100000000 is a character, too, though Unicode ends far below.
constexpr char32_t replacement_char = 0xFFFD, invalid_char = 0xFFFFFFFF;
char32_t rt_utf8_decode(const char*& at, const char* end); // invalid_char for a malformed sequence
unsigned rt_utf8_encode(char32_t c, char* out);            // bytes written, at most 6; 0: cannot be encoded

} // namespace zalvor
