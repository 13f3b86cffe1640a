#include "numeric/decmath.h"

#include "numeric/bid.h"

namespace zalvor {

#define WRAP(name, function)                                                                                           \
    decimal_value name(decimal_value x) { return from_bid(function(bid(x), BID_ROUNDING_TO_NEAREST, &dec_status)); }
WRAP(dec_exp, bid128_exp)
WRAP(dec_ln, bid128_log)
WRAP(dec_sin, bid128_sin)
WRAP(dec_cos, bid128_cos)
WRAP(dec_tan, bid128_tan)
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

} // namespace zalvor
