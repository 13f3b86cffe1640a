// What Unicode says of single numbers: which are characters, and how UTF-16 makes two units of the higher ones.
#pragma once

namespace zalvor {

constexpr char32_t last_unicode = 0x10FFFF;
constexpr char32_t first_high_surrogate = 0xD800, first_low_surrogate = 0xDC00; // 1024 each, one after the other
constexpr char32_t first_pair = 0x10000;                                        // the first character that takes two

constexpr bool is_high_surrogate(char32_t c) { return c >> 10 == first_high_surrogate >> 10; }
constexpr bool is_low_surrogate(char32_t c) { return c >> 10 == first_low_surrogate >> 10; }
constexpr bool is_unicode_scalar(char32_t c) { return c <= last_unicode && c >> 11 != first_high_surrogate >> 11; }

constexpr char32_t join_surrogates(char32_t high, char32_t low) {
    return first_pair + ((high - first_high_surrogate) << 10) + (low - first_low_surrogate);
}
constexpr char32_t high_surrogate_of(char32_t c) { return first_high_surrogate + ((c - first_pair) >> 10); }
constexpr char32_t low_surrogate_of(char32_t c) { return first_low_surrogate + (c & 0x3FF); }

} // namespace zalvor
