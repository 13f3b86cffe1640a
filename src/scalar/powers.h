// Powers that need no general power function: whole exponents by products, and the real roots of negative numbers.
#pragma once

#include "scalar/scalrows.h"

namespace zalvor {

// Rows whose right items are whole. False: the general power may still know the answer.
bool darith_pow_int_f64_items(const scal_run& run);
bool darith_pow_int_dec_items(const scal_run& run);

// What stands for a complex result while those are switched off: a real root of odd degree, or DOMAIN ERROR.
double darith_pow_neg_base_f64(double x, double y);
decimal_value darith_pow_neg_base_dec(decimal_value x, decimal_value y);

} // namespace zalvor
