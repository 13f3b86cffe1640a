// Dyadic scalar functions of two simple arrays or numbers: arguments in reg.left and reg.right, result in reg.result.
#pragma once

#include "scalar/scal.h"

namespace zalvor {

action scal_simple_arrays(unsigned token);

// A result shaped like the booleans, with the simple scalar `zero` for each 0 and `one` for each 1.
void scal_choose_by_bits(const slot& bits, const slot& zero, const slot& one);

} // namespace zalvor
