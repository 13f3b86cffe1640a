// Constructors for the values that most code makes: numbers and texts. Each returns one reference for the caller,
// to a shared pocket where there is one.
#pragma once

#include "memory/acc.h"

#include <string_view>

namespace zalvor {

held pock_from_int(std::int32_t value);
held pock_from_int64(std::int64_t value);
held pock_from_i64_as_float(std::int64_t value);
held pock_from_u64(word value);
held pock_from_float(double value);
held pock_from_complex(complex_value value);
held pock_from_decimal(decimal_value value);

held pock_from_bytes(std::string_view latin1);
held pock_from_utf8(std::string_view text);          // in the narrowest character type
held pock_from_wstr(std::u16string_view text);       // wchar16
held pock_from_u32str(std::u32string_view text);     // wchar32
held pock_char(char32_t c);                          // scalar, in the narrowest character type

// Text of a simple character array, its shape ignored.
std::u32string pock_to_u32(const pocket* text);
std::u16string pock_to_u16(const pocket* text);
std::string pock_to_utf8(const pocket* text);

void pock_copy_bits(std::uint8_t* to, word to_bit, const std::uint8_t* from, word from_bit, word count);
bool pock_same_words(const pocket* a, const pocket* b);
void pock_to_nested(slot& s);   // the same array with every item a scalar pocket

} // namespace zalvor
