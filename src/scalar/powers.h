// Powers by whole exponents of decimal numbers, and the real roots of negative numbers.
#pragma once

#include "numeric/decimal.h"

namespace zalvor {

// By products in an order that never changes, since the last digits depend on it. Perhaps not finite.
decimal_value darith_pow_int_dec(decimal_value x, std::int32_t n);

// What stands for a complex result while those are switched off: a real root of odd degree, or DOMAIN ERROR.
double darith_pow_neg_base_f64(double x, double y);
decimal_value darith_pow_neg_base_dec(decimal_value x, decimal_value y);

} // namespace zalvor
