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

const decimal_value dec_pi = dec_from_text("3.141592653589793238462643383279503");

// Angles are measured by this π, not by the true one: its multiples have sines and cosines of exactly 0.
namespace {

const decimal_value half_pi = dec_from_text("1.570796326794896619231321691639751");
const decimal_value quarter_pi = dec_from_text("0.7853981633974483096156608458198757");
const decimal_value three_quarters_pi = dec_from_text("2.356194490192344928846982537459627");
const decimal_value two_pi = dec_from_text("6.283185307179586476925286766559006");
const decimal_value turns_per_radian = dec_from_text("0.1591549430918953357688837633725144");

decimal_value dec_reduce_angle(decimal_value x) {
    constexpr decimal_value large = dec_make(100);
    if (dec_is_finite(x) && dec_abs(x) > large) return dec_without_turns(x);
    while (dec_abs(x) > dec_pi) {
        const decimal_value turns = dec_round(x * turns_per_radian), less = x - turns * two_pi;
        if (!dec_is_finite(less)) return less;
        if (dec_is_zero(turns)) break; // beyond π in the last digit only
        x = less;
    }
    return x;
}

// The series that begins with x to the power 0 or 1, summed until a term no longer counts.
decimal_value alternating_series(decimal_value x, unsigned power) {
    const decimal_value square = x * x;
    decimal_value term = power == 0 ? dec_one : x, sum = term;
    for (;; power += 2) {
        term = -(term / dec_make((power + 1) * (power + 2)) * square);
        const decimal_value next = sum + term;
        if (next == sum || dec_is_nan(next)) return next;
        sum = next;
    }
}
decimal_value dec_sin_series(decimal_value x) { return alternating_series(x, 1); }
decimal_value dec_cos_series(decimal_value x) { return alternating_series(x, 0); }

decimal_value sine_up_to_pi(decimal_value x) { // the series are quick near 0 only
    if (x > three_quarters_pi) return dec_sin_series(dec_pi - x);
    return x > quarter_pi ? dec_cos_series(x - half_pi) : dec_sin_series(x);
}

} // namespace

decimal_value dec_sin(decimal_value x) {
    x = dec_reduce_angle(x);
    const decimal_value r = sine_up_to_pi(dec_abs(x));
    return dec_is_negative(x) ? dec_zero - r : r;
}

decimal_value dec_cos(decimal_value x) {
    const decimal_value size = dec_abs(dec_reduce_angle(x));
    if (size == dec_pi * dec_make(5, -1)) return dec_zero; // ○0.5, which is rounded the other way than half_pi
    if (size > three_quarters_pi) return -dec_cos_series(size - dec_pi);
    return size > quarter_pi ? dec_sin_series(half_pi - size) : dec_cos_series(size);
}

decimal_value dec_tan(decimal_value x) { return dec_sin(x) / dec_cos(x); }

} // namespace zalvor
