// Numbers as text: their decimal digits, and how these are laid out in plain or exponent form.
#pragma once

#include "numeric/complex.h"
#include "numeric/decimal.h"

#include <string>
#include <string_view>

namespace zalvor {

// The value 0.d1d2d3… × 10^exponent, without leading or trailing zeros; zero is the single digit 0.
struct digit_string {
    char digits[40];
    int count;
    int exponent;
    bool negative;

    bool is_zero() const { return digits[0] == '0'; }
    void set_zero();
    void round(int to); // to that many significant digits, half up; at least one
    void drop_trailing_zeros();
};

// At most `precision` significant digits of the shortest text that reads back as x; the exact value decides ties.
digit_string float_digits(double x, int precision);
digit_string dec_digits(decimal_value x, int precision);

constexpr unsigned char high_minus = 0xAF; // ¯; the text of a number needs no more than 8 bits

struct number_form {
    int precision;
    bool force_exponent = false;
    int decimals = 0; // at least so many, filled with zeros
    unsigned char minus = high_minus, point = '.';
};

struct number_text {
    unsigned char chars[96];
    unsigned length, integer, fraction, exponent; // how many characters: 7, 2, 2 and 3 for ¯1.5E10
};
number_text disp_digit_layout(const digit_string& digits, const number_form& form);

// Whole numbers that need no digit conversion.
inline bool is_small_integer(double x) {
    return x >= -2147483648.0 && x <= 2147483647.0 && double(std::int32_t(x)) == x;
}
bool is_small_integer(decimal_value x, std::int32_t& value);

int digit_count(std::uint32_t x);
inline std::uint32_t magnitude(std::int32_t x) { return x < 0 ? 0u - std::uint32_t(x) : std::uint32_t(x); }
inline int integer_width(std::int32_t x) { return digit_count(magnitude(x)) + (x < 0); }

// Writes the number so that it ends before `end`; its first character.
template <class Char> Char* write_integer_before(Char* end, std::int32_t x) {
    std::uint32_t rest = magnitude(x);
    do {
        *--end = Char('0' + rest % 10);
        rest /= 10;
    } while (rest != 0);
    if (x < 0) *--end = high_minus;
    return end;
}

} // namespace zalvor
