/*
 * Turns doubles and decimals into digit strings, and digit strings into laid-out text. Both
 * conversions produce the form 0.d1d2… × 10^exponent, round it to the wanted precision and strip
 * trailing zeros, so the layout needs no knowledge of the number's type. The layout chooses
 * between plain and exponent form and records how long the integer, fraction and exponent parts
 * are. A separate test recognises decimals that are 32-bit integers and can skip all this.
 */
#include "numeric/digits.h"

#include "codes/err.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <double-conversion/double-conversion.h>

namespace zalvor {

void digit_string::set_zero() {
    digits[0] = '0';
    count = exponent = 1;
    negative = false;
}

// The last remaining digit stays even if it is 0, so zero keeps its one digit.
void digit_string::drop_trailing_zeros() {
    while (count > 1 && digits[count - 1] == '0') --count;
}

// Nines at the end are dropped rather than turned into zeros, because trailing zeros aren't
// stored: 12996 to four digits becomes 13, with the exponent unchanged.
void digit_string::round(int to) {
    if (to >= count) return;
    const bool up = digits[to] >= '5';
    count = to;
    if (up) {
        while (count > 0 && digits[count - 1] == '9') --count;
        // All the digits kept were nines: 9996 to three digits becomes a single 1, one power of
        // ten higher.
        if (count == 0) {
            digits[0] = '1';
            count = 1;
            ++exponent;
            return;
        }
        ++digits[count - 1];
    }
    drop_trailing_zeros();
}

digit_string float_digits(double x, int precision) {
    if (!std::isfinite(x)) err_signal(err::domain); // only services that forge floats from bytes make such
    digit_string out;
    char text[32]; // d.ddde-dd
    // Without a precision, to_chars writes the shortest digits that read back as the same value.
    // The sign is taken off here and recorded separately below.
    const char* const end = std::to_chars(text, std::end(text), std::fabs(x), std::chars_format::scientific).ptr;
    const char* at = text;
    out.digits[0] = *at++;
    out.count = 1;
    if (*at == '.')
        while (*++at != 'e') out.digits[out.count++] = *at;
    ++at;
    int exponent = 0;
    // from_chars accepts a minus but no plus, so a plus is stepped over.
    std::from_chars(at + (*at == '+'), end, exponent);
    // The text has one digit before the point and digit_string has none, so the exponent is one
    // higher: 1.5e+00 is 0.15 × 10^1.
    out.exponent = exponent + 1;
    out.negative = x < 0;

    // The double written 0.15 is really slightly less, so one digit of it must be 1, while
    // rounding the text would give 2. The library works from the exact value instead.
    if (out.count == precision + 1 && out.digits[precision] == '5') { // the text is a tie, the value perhaps not
        using double_conversion::DoubleToStringConverter;
        bool negative;
        DoubleToStringConverter::DoubleToAscii(x, DoubleToStringConverter::PRECISION, precision, out.digits,
                                               sizeof out.digits, &negative, &out.count, &out.exponent);
        out.drop_trailing_zeros();
        return out;
    }
    out.round(precision);
    return out;
}

namespace {

using wide = unsigned __int128;

struct decimal_parts {
    wide coefficient;
    int exponent;
    bool negative;
};

// Takes the encoding apart, the reverse of dec_make: sign in the top bit, 14 bits of exponent with
// 6176 added, then 113 bits of coefficient.
decimal_parts split(decimal_value x) {
    decimal_parts out{0, 0, bool(x.high >> 63)};
    // Infinities and NaNs have both bits set as well, so they also come out as zero here.
    if ((x.high >> 61 & 3) == 3) return out; // the long coefficients of this form don't exist: zero
    out.exponent = int(x.high >> 49 & 0x3FFF) - 6176;
    out.coefficient = wide(x.high & 0x1FFFFFFFFFFFF) << 64 | x.low;
    return out;
}

} // namespace

digit_string dec_digits(decimal_value x, int precision) {
    digit_string out;
    const decimal_parts parts = split(x);
    // Decimal zeros can carry a sign and any exponent; both are dropped.
    if (parts.coefficient == 0) {
        out.set_zero();
        return out;
    }
    // The library's numbers have at most 34 digits; two halves spare the divisions of 128 bits.
    constexpr std::uint64_t half = 10'000'000'000'000'000'000u;
    char text[44];
    char* end = text;
    if (const std::uint64_t upper = std::uint64_t(parts.coefficient / half); upper != 0) {
        end = std::to_chars(text, text + 20, upper).ptr;
        char lower[20];
        const char* lower_end = std::to_chars(lower, lower + 20, std::uint64_t(parts.coefficient % half)).ptr;
        // The lower half needs its leading zeros back: 20000000000000000005 splits into 2 and 5,
        // with 18 zeros between them.
        end = std::fill_n(end, 19 - (lower_end - lower), '0');
        end = std::copy<const char*>(lower, lower_end, end);
    } else {
        end = std::to_chars(text, text + 20, std::uint64_t(parts.coefficient)).ptr;
    }
    out.count = int(end - text);
    std::memcpy(out.digits, text, out.count);
    // 125 × 10^-2 has three digits and gets exponent 1, which reads as 0.125 × 10^1.
    out.exponent = parts.exponent + out.count;
    out.negative = parts.negative;
    out.round(std::min(precision, 34));
    // round() returns early when there is nothing to cut, so a coefficient such as 1500 still has
    // its zeros here.
    out.drop_trailing_zeros();
    return out;
}

// Accepts any encoding of a whole number: 300 × 10^-2 is 3, but 350 × 10^-2 stops at 35, which 10
// doesn't divide. The value is written only when the answer is true.
bool is_small_integer(decimal_value x, std::int32_t& value) {
    decimal_parts parts = split(x);
    if (parts.coefficient == 0) {
        value = 0;
        return true;
    }
    // From 10^10 on, even a coefficient of 1 is too large, and no 34-digit coefficient can shed
    // more than 34 zeros. This also bounds the loops below.
    if (parts.exponent > 9 || parts.exponent < -34) return false;
    for (; parts.exponent < 0; ++parts.exponent) {
        if (parts.coefficient % 10 != 0) return false;
        parts.coefficient /= 10;
    }
    for (; parts.exponent > 0 && parts.coefficient < 0x80000000u; --parts.exponent) parts.coefficient *= 10;
    // A nonzero exponent means that the loop above stopped at the size limit. Magnitude 2147483648
    // is refused even when negative, so the negation below can't overflow.
    if (parts.exponent != 0 || parts.coefficient > 0x7FFFFFFFu) return false;
    value = parts.negative ? -std::int32_t(parts.coefficient) : std::int32_t(parts.coefficient);
    return true;
}

int digit_count(std::uint32_t x) {
    int count = 1;
    // The limit has 64 bits because for ten-digit numbers it reaches 10^10.
    for (std::uint64_t limit = 10; x >= limit; limit *= 10) ++count;
    return count;
}

namespace {

unsigned char* put(unsigned char* to, const char* digits, int count) {
    std::memcpy(to, digits, count);
    return to + count;
}

} // namespace

number_text disp_digit_layout(const digit_string& d, const number_form& form) {
    number_text out;
    unsigned char* to = out.chars;
    // Exponent -5 is the last plain one: 12 with exponent -5 is 0.0000012, with -6 it is 1.2E¯7.
    // At the other end, plain form stops where it would need more integer digits than the
    // precision.
    const bool exponent_form = form.force_exponent || d.exponent < -5 || d.exponent > form.precision;
    const int before_point = exponent_form ? 1 : d.exponent;

    if (d.negative) *to++ = form.minus;
    int decimals = 0;
    if (before_point > 0) {
        const int integers = std::min(before_point, d.count);
        // Digits that run out before the point are made up with zeros: 12 with exponent 4 is 1200.
        to = put(to, d.digits, integers);
        to = std::fill_n(to, before_point - integers, '0');
        out.integer = unsigned(to - out.chars);
        decimals = d.count - integers;
        if (decimals > 0) {
            *to++ = form.point;
            to = put(to, d.digits + integers, decimals);
        }
    } else {
        *to++ = '0';
        out.integer = unsigned(to - out.chars);
        if (!d.is_zero()) {
            *to++ = form.point;
            // 12 with exponent -2 is 0.0012: two zeros, then the digits, four decimals in all.
            to = std::fill_n(to, -before_point, '0');
            to = put(to, d.digits, d.count);
            decimals = d.count - before_point;
        }
    }
    if (form.decimals > decimals) {
        // Without decimals no point has been written yet.
        if (decimals == 0) *to++ = form.point;
        to = std::fill_n(to, form.decimals - decimals, '0');
    }
    // The point counts as part of the fraction, as the E and its minus do of the exponent.
    out.fraction = unsigned(to - out.chars) - out.integer;
    if (exponent_form) {
        *to++ = 'E';
        const int exponent = d.exponent - 1;
        if (exponent < 0) *to++ = form.minus;
        char digits[8];
        to = std::copy<const char*>(digits, std::to_chars(digits, digits + 8, std::abs(exponent)).ptr, to);
    }
    out.length = unsigned(to - out.chars);
    out.exponent = out.length - out.integer - out.fraction;
    return out;
}

} // namespace zalvor
