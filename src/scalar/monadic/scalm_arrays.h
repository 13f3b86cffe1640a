// The monadic scalar functions on one simple numeric array with at least one item: reg.right in, reg.result out.
#pragma once

#include "scalar/scal.h"

namespace zalvor {

void scal_monadic_array(unsigned code);
void scal_map_case(unsigned code); // of any simple array
void scal_roll_array();
void scal_fill_bits(bool value); // booleans of the argument's shape

double scal_tolerant_floor(double x, double tolerance);

} // namespace zalvor
