// Elementary functions of decimal numbers. What does not exist is a NaN with the invalid flag in dec_status.
#pragma once

#include "numeric/decimal.h"

namespace zalvor {

decimal_value dec_exp(decimal_value x);
decimal_value dec_ln(decimal_value x);
decimal_value dec_power(decimal_value x, decimal_value y);
decimal_value dec_sin(decimal_value x);
decimal_value dec_cos(decimal_value x);
decimal_value dec_tan(decimal_value x);
decimal_value dec_asin(decimal_value x);
decimal_value dec_acos(decimal_value x);
decimal_value dec_atan(decimal_value x);
decimal_value dec_sinh(decimal_value x);
decimal_value dec_cosh(decimal_value x);
decimal_value dec_tanh(decimal_value x);
decimal_value dec_asinh(decimal_value x);
decimal_value dec_acosh(decimal_value x);
decimal_value dec_atanh(decimal_value x);
decimal_value dec_gamma(decimal_value x);
decimal_value dec_log_gamma(decimal_value x); // of the magnitude

extern const decimal_value dec_pi; // 34 digits

} // namespace zalvor
