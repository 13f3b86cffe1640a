// Systems of linear equations in each kind of number.
#pragma once

#include "memory/values/acc.h"
#include "numeric/z.h"

#include <cmath>

namespace zalvor {

inline double magnitude(double x) { return std::fabs(x); }
inline double magnitude(complex_value z) { return scal_complex_magnitude(z); }
inline decimal_value magnitude(decimal_value x) { return dec_abs(x); }

enum class solved {
    no,      // the coefficients are singular, or so nearly that no digit could be trusted
    roughly, // they nearly follow from each other, and digits are lost
    well,
};

// `system` has n rows of `width` items: n coefficients, then the right-hand sides. The solution, a row for each
// unknown, stands packed at its start.
solved mat_solve(double* system, word n, word width);
solved mat_solve(complex_value* system, word n, word width);
solved mat_solve(decimal_value* system, word n, word width);

} // namespace zalvor
