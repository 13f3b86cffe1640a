// Factorials of any number (gamma of x+1) and binomial coefficients. Poles and overflows are DOMAIN ERROR.
#pragma once

#include "numeric/complex.h"
#include "numeric/decimal.h"

namespace zalvor {

double fact_factorial(double x);
decimal_value fact_factorial(decimal_value x);
complex_value fact_factorial(complex_value x);

// x!y: the number of ways to choose x things out of y.
double fact_binomial(double x, double y);
decimal_value fact_binomial(decimal_value x, decimal_value y);
complex_value fact_binomial(complex_value x, complex_value y);

} // namespace zalvor
