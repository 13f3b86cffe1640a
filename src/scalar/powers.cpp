/*
 * Raises numbers to powers in the cases that need special care: decimals to whole powers, and
 * negative bases to fractional ones. Whole powers use repeated multiplication. For negative bases
 * the size comes from the positive base, and the exponent, taken as a fraction, decides the sign
 * or an error.
 */
#include "scalar/powers.h"

#include "codes/err.h"
#include "scalar/rules.h"

#include <cmath>

namespace zalvor {

namespace {

constexpr std::uint32_t longest_chain = 16;

decimal_value chain(decimal_value x, std::uint32_t n) {
    if (n < 2) return n == 0 ? dec_one : x;
    if (n == 15) return chain(x, 10) * chain(x, 5);
    if (n % 2 != 0) return chain(x, n - 1) * x;
    const decimal_value half = chain(x, n / 2);
    return half * half;
}

// Follows the bits of n: for 20 it multiplies x to the 4th by x to the 16th.
decimal_value whole_power(decimal_value x, std::uint32_t n) {
    if (n <= longest_chain) return chain(x, n);
    decimal_value power = dec_one;
    for (; n != 0; n >>= 1) {
        if (n & 1) power = power * x;
        // The square after the last bit is not needed and could overflow for nothing.
        if (n > 1) x = x * x;
    }
    return power;
}

} // namespace

decimal_value darith_pow_int_dec(decimal_value x, std::int32_t n) {
    if (n >= 0) return whole_power(x, n);
    // Unsigned subtraction also copes with the lowest int32, whose size 2147483648 does not fit
    // int32.
    const std::uint32_t size = 0 - std::uint32_t(n);
    const decimal_value power = whole_power(x, size);
    if (dec_is_finite(power)) return dec_one / power;
    dec_take_errors(); // the power is out of range, and its reciprocal nearly nothing
    return whole_power(dec_one / x, size);
}

double darith_pow_neg_base_f64(double x, double y) {
    constexpr double smallest_exponent = 0x1p-31, largest_numerator = 0x1p32, close = 1e-14, largest_denominator = 256;
    double size;
    rule::power::apply(-x, y, scal_mode{}, size);
    if (y == 0) return 1;
    if (std::fabs(y) < smallest_exponent) err_signal(err::domain);
    const double whole = std::floor(std::fabs(y)), rest = std::fabs(y) - whole;
    double p = 0, q = 1;
    // Walks through fractions p/q until one meets the rest. For one third it ends at 1/3; the odd
    // numerator makes -8 to that power -2.
    while (std::fabs(rest - p / q) > close) {
        if (rest > p / q) {
            ++p;
        } else {
            --p;
            if (++q > largest_denominator) return -size; // y is no such fraction: as if p and q were odd
        }
    }
    const double numerator = q * whole + p;
    // An even denominator asks for an even root of a negative number, which is not real.
    if (std::fmod(q, 2) == 0 || numerator >= largest_numerator) err_signal(err::domain);
    return std::fmod(numerator, 2) == 0 ? size : -size;
}

// x must be negative, as its negation serves as the positive base.
decimal_value darith_pow_neg_base_dec(decimal_value x, decimal_value y) {
    const auto is_even = [](decimal_value n) { return dec_is_zero(dec_fmod(n, dec_make(2))); };
    const rule::decimal_fraction exponent = rule::rationalise(y, dec_make(1, -14));
    if (is_even(exponent.denominator)) err_signal(err::domain);
    decimal_value size;
    rule::power::apply(-x, y, scal_mode{}, size);
    return is_even(exponent.numerator) ? size : -size;
}

} // namespace zalvor
