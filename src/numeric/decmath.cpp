/*
 * Computes elementary functions of decimals, for the most part by handing them straight to the
 * decimal library. Sine and cosine first split the magnitude of the angle into quarter turns and a
 * small remainder, so the library's own functions see only that remainder; the quarters then
 * choose function and sign. The tangent is built from these two.
 */
#include "numeric/decmath.h"

#include "numeric/bid.h"
#include "numeric/decangle.h"

namespace zalvor {

#define WRAP(name, function)                                                                                           \
    decimal_value name(decimal_value x) { return from_bid(function(bid(x), BID_ROUNDING_TO_NEAREST, &dec_status)); }
WRAP(dec_exp, bid128_exp)
WRAP(dec_ln, bid128_log)
WRAP(dec_asin, bid128_asin)
WRAP(dec_acos, bid128_acos)
WRAP(dec_atan, bid128_atan)
WRAP(dec_sinh, bid128_sinh)
WRAP(dec_cosh, bid128_cosh)
WRAP(dec_tanh, bid128_tanh)
WRAP(dec_asinh, bid128_asinh)
WRAP(dec_acosh, bid128_acosh)
WRAP(dec_atanh, bid128_atanh)
WRAP(dec_gamma, bid128_tgamma)
WRAP(dec_log_gamma, bid128_lgamma)

decimal_value dec_power(decimal_value x, decimal_value y) {
    return from_bid(bid128_pow(bid(x), bid(y), BID_ROUNDING_TO_NEAREST, &dec_status));
}

// Parsed during start-up, so initialisers of globals in other files can't rely on it.
const decimal_value dec_pi = dec_from_text("3.141592653589793238462643383279503");

namespace {

WRAP(sine, bid128_sin)
WRAP(cosine, bid128_cos)

decimal_value sine_towards(dec_direction d) {
    // An odd number of quarters swaps sine for cosine, and the second half of the turn changes the
    // sign: 1 quarter gives cos(beyond), 2 give -sin(beyond), 3 give -cos(beyond).
    const decimal_value r = d.quarters % 2 ? cosine(d.beyond) : sine(d.beyond);
    // Subtracting from zero, unlike flipping the sign bit, turns a zero into plain zero and not
    // minus zero.
    return d.quarters % 4 >= 2 ? dec_zero - r : r;
}

} // namespace

decimal_value dec_sin(decimal_value x) {
    // Infinity minus itself is a NaN and raises the invalid flag; a NaN just passes through.
    if (!dec_is_finite(x)) return x - x;
    const decimal_value r = sine_towards(dec_direction_of(dec_abs(x)));
    return dec_is_negative(x) ? dec_zero - r : r;
}

decimal_value dec_cos(decimal_value x) {
    if (!dec_is_finite(x)) return x - x;
    const dec_direction d = dec_direction_of(dec_abs(x));
    // The cosine is the sine a quarter turn further on. Should the unsigned sum wrap, its
    // remainder by 4 is still right.
    return sine_towards({d.quarters + 1, d.beyond});
}

decimal_value dec_tan(decimal_value x) { return dec_sin(x) / dec_cos(x); }

} // namespace zalvor
