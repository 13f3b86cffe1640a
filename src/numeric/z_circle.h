// Circular, hyperbolic and related functions of complex numbers, by the number that stands to the left of ○.
#pragma once

#include "numeric/z.h"

namespace zalvor {

complex_value scal_complex_circle(int function, complex_value z);

} // namespace zalvor
