// Circular, hyperbolic and related functions of complex numbers, by the number that stands to the left of ○.
#pragma once

#include "numeric/z.h"

namespace zalvor {

int scal_circle_number(double n); // DOMAIN ERROR unless it is whole and names a function, ¯12 to 12
complex_value scal_complex_circle(int function, complex_value z);

} // namespace zalvor
