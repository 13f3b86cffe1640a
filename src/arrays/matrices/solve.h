// Systems of linear equations in each kind of number.
#pragma once

#include "memory/values/acc.h"

namespace zalvor {

// `system` has n rows of `width` items: n coefficients, then the right-hand sides. True: the solution, a row for each
// unknown, stands packed at its start. False: the coefficients are singular, or so nearly that no digit could be
// trusted.
bool mat_solve(double* system, word n, word width);
bool mat_solve(complex_value* system, word n, word width);
bool mat_solve(decimal_value* system, word n, word width);

} // namespace zalvor
