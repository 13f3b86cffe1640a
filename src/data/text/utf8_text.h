// Inside the converters all text is UTF-8, in the wide form that has room for every APL character: up to six bytes,
// surrogates included. Here are the ways through such text, and from it to arrays. Unless a routine says otherwise it
// trusts the text to be well formed.
#pragma once

#include "memory/pocket.h"
#include "runtime/text/code_points.h"
#include "runtime/text/utf.h"

#include <bit>
#include <cstring>
#include <emmintrin.h>
#include <string_view>

namespace zalvor {

constexpr unsigned longest_utf8 = 6;
constexpr char32_t next_line = 0x85, line_separator = 0x2028, paragraph_separator = 0x2029;

constexpr bool is_line_break(char32_t c) {
    return (c >= '\n' && c <= '\r') || c == next_line || c == line_separator || c == paragraph_separator;
}
constexpr bool is_decimal_digit(char32_t c) { return c >= '0' && c <= '9'; }
constexpr unsigned no_digit = 16;
constexpr unsigned hex_digit_value(char32_t c) {
    if (is_decimal_digit(c)) return c - '0';
    const char32_t letter = c | 0x20; // in lower case
    return letter >= 'a' && letter <= 'f' ? letter - 'a' + 10 : no_digit;
}

// The first byte for which the test holds, or the end. The test is a generic lambda, joined by | and &, that is asked
// about sixteen bytes at once as well as about one. Bytes are signed: those beyond ASCII are negative.
template <class Test> inline const char* find_byte(const char* at, const char* end, Test test) {
    using byte_block = signed char __attribute__((vector_size(16)));
    for (; end - at >= std::ptrdiff_t(sizeof(byte_block)); at += sizeof(byte_block)) {
        byte_block bytes;
        std::memcpy(&bytes, at, sizeof bytes);
        if (const unsigned found = _mm_movemask_epi8(__m128i(test(bytes)))) return at + std::countr_zero(found);
    }
    while (at != end && !test(static_cast<signed char>(*at))) ++at;
    return at;
}

inline std::size_t ascii_prefix(std::string_view bytes) {
    return find_byte(bytes.begin(), bytes.end(), [](auto b) { return b < 0; }) - bytes.begin();
}
inline bool is_ascii(std::string_view bytes) { return ascii_prefix(bytes) == bytes.size(); }
constexpr bool is_continuation(char byte) { return (byte & 0xC0) == 0x80; }

inline char32_t utf8_next(const char*& at) {
    const std::uint8_t lead = *at++;
    if (lead < 0x80) [[likely]]
        return lead;
    const int bytes = std::countl_one(lead);
    char32_t c = lead & 0x7F >> bytes;
    for (int i = 1; i < bytes; ++i) c = c << 6 | (*at++ & 0x3F);
    return c;
}
inline char32_t utf8_first(const char* at) { return utf8_next(at); }
inline const char* utf8_before(const char* at) { // where the character before this place begins
    while (is_continuation(*--at)) {
    }
    return at;
}
inline char32_t utf8_last(std::string_view text) { return utf8_first(utf8_before(text.end())); }
std::size_t utf8_length(std::string_view text); // in characters

template <class Test> std::string_view without_leading(std::string_view text, Test drops) {
    for (const char* at = text.begin(); at != text.end() && drops(utf8_next(at));) text = {at, text.end()};
    return text;
}
template <class Test> std::string_view without_trailing(std::string_view text, Test drops) {
    while (!text.empty() && drops(utf8_last(text))) text = {text.begin(), utf8_before(text.end())};
    return text;
}

// How many of any bytes are well formed: in the wide form, and as the standard has it.
std::size_t utf8_wide_prefix(std::string_view bytes);
std::size_t utf8_unicode_prefix(std::string_view bytes);
std::size_t utf8_names_prefix(std::string_view bytes); // also takes is_raw_byte, as in names of files

// The narrowest character type that holds the text, and its characters in an array of that type or a wider one.
element_type utf8_char_type(std::string_view text);
void utf8_store_chars(std::string_view text, pocket* array, word first);
held rx_chars_from_text(std::string_view text); // a vector; the text must not lie in the workspace

enum class line_ending : std::uint8_t { none, usual, cr, lf, crlf, nel, ff, ls, ps, vt };
std::string_view line_ending_text(line_ending kind); // the usual one is CR LF

struct ended_line {
    std::string_view text; // without its ending
    line_ending ending;    // none: the text ended first
};
ended_line take_line(std::string_view& rest);

} // namespace zalvor
