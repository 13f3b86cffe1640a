/*
 * Arithmetic, comparison, rounding and conversion of 128-bit decimals, done by a decimal library
 * behind thin wrappers. Operands go through bid() into the library's type and results return
 * through from_bid(). Calls that can raise exceptions are handed dec_status, where the library
 * adds flags without clearing earlier ones, so a whole computation can run before anyone looks at
 * them. Only the conversion from double and the tolerant comparison have logic of their own.
 */
#include "numeric/bid.h"

#include <cmath>
#include <double-conversion/double-to-string.h>

namespace zalvor {

thread_local unsigned dec_status = 0;

decimal_value dec_from_double(double x) {
    // Minus zero keeps its sign.
    if (x == 0) return dec_make(0, 0, std::signbit(x));
    // Infinities and NaNs have no digits to generate, so the library converts them directly.
    if (!std::isfinite(x)) return from_bid(binary64_to_bid128(x, BID_ROUNDING_TO_NEAREST, &dec_status));
    char digits[double_conversion::DoubleToStringConverter::kBase10MaximalLength + 1];
    bool negative;
    int count, point;
    double_conversion::DoubleToStringConverter::DoubleToAscii(x, double_conversion::DoubleToStringConverter::SHORTEST,
                                                              0, digits, sizeof digits, &negative, &count, &point);
    // The shortest form has at most 17 digits, so 64 bits hold them. They stand for 0.d1d2… ×
    // 10^point: 0.1 arrives as 1 with point 0 and becomes 1 × 10^-1; 1500 arrives as 15 with point
    // 4 and becomes 15 × 10^2.
    std::uint64_t coefficient = 0;
    for (int i = 0; i < count; ++i) coefficient = coefficient * 10 + (digits[i] - '0');
    return dec_make(coefficient, point - count, negative);
}

decimal_value dec_from_dpd(decimal_value x) { return from_bid(bid_dpd_to_bid128(bid(x))); }

double dec_to_double(decimal_value x) { return bid128_to_binary64(bid(x), BID_ROUNDING_TO_NEAREST, &dec_status); }
std::int64_t dec_to_int64(decimal_value x) { return bid128_to_int64_int(bid(x), &dec_status); }
std::uint64_t dec_to_u64(decimal_value x) { return bid128_to_uint64_int(bid(x), &dec_status); }

decimal_value dec_from_text(std::string_view digits) {
    // The library reads up to a terminating null, which a string_view doesn't promise.
    std::string text(digits);
    return from_bid(bid128_from_string(text.data(), BID_ROUNDING_TO_NEAREST, &dec_status));
}
std::string dec_to_text(decimal_value x) {
    char text[64];
    bid128_to_string(text, bid(x), &dec_status);
    // The library also writes a sign before positive numbers; only the minus is kept.
    return text[0] == '+' ? text + 1 : text;
}

decimal_value operator+(decimal_value a, decimal_value b) {
    return from_bid(bid128_add(bid(a), bid(b), BID_ROUNDING_TO_NEAREST, &dec_status));
}
decimal_value operator-(decimal_value a, decimal_value b) {
    return from_bid(bid128_sub(bid(a), bid(b), BID_ROUNDING_TO_NEAREST, &dec_status));
}
decimal_value operator*(decimal_value a, decimal_value b) {
    return from_bid(bid128_mul(bid(a), bid(b), BID_ROUNDING_TO_NEAREST, &dec_status));
}
decimal_value operator/(decimal_value a, decimal_value b) {
    return from_bid(bid128_div(bid(a), bid(b), BID_ROUNDING_TO_NEAREST, &dec_status));
}

bool operator==(decimal_value a, decimal_value b) { return bid128_quiet_equal(bid(a), bid(b), &dec_status); }
bool operator<(decimal_value a, decimal_value b) { return bid128_quiet_less(bid(a), bid(b), &dec_status); }
bool operator<=(decimal_value a, decimal_value b) { return bid128_quiet_less_equal(bid(a), bid(b), &dec_status); }

bool dec_is_zero(decimal_value a) { return bid128_isZero(bid(a)); }

decimal_value dec_round(decimal_value a) { return from_bid(bid128_round_integral_nearest_even(bid(a), &dec_status)); }
decimal_value dec_floor(decimal_value a) { return from_bid(bid128_round_integral_negative(bid(a), &dec_status)); }
decimal_value dec_trunc(decimal_value a) { return from_bid(bid128_round_integral_zero(bid(a), &dec_status)); }
decimal_value dec_scale(decimal_value a, int power_of_ten) {
    return from_bid(bid128_scalbn(bid(a), power_of_ten, BID_ROUNDING_TO_NEAREST, &dec_status));
}
decimal_value dec_sqrt(decimal_value a) { return from_bid(bid128_sqrt(bid(a), BID_ROUNDING_TO_NEAREST, &dec_status)); }
decimal_value dec_fmod(decimal_value a, decimal_value b) { return from_bid(bid128_fmod(bid(a), bid(b), &dec_status)); }

bool dec_tolerant_equal(decimal_value a, decimal_value b, decimal_value tolerance) {
    // This settles equal infinities and zeros of either sign, which the tests below would turn
    // away.
    if (a == b) return true;
    if (!dec_is_finite(a) || !dec_is_finite(b)) return false;
    if (dec_is_zero(a) || dec_is_zero(b) || dec_is_negative(a) != dec_is_negative(b)) return false;
    const decimal_value x = dec_abs(a), y = dec_abs(b);
    // With a tolerance of 0.01, 99 and 100 match, since 1 is no more than 0.01 × 100, but 98 and
    // 100 don't. Using the larger magnitude makes the order of a and b irrelevant.
    return dec_abs(x - y) <= tolerance * (x < y ? y : x);
}

} // namespace zalvor
