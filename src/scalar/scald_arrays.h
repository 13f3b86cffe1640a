// Dyadic scalar functions of two simple arrays or numbers: arguments in reg.left and reg.right.
#pragma once

#include "scalar/scal.h"

namespace zalvor {

action scal_simple_arrays(unsigned token);

// A result shaped like the booleans, with one of two simple scalars for each.
void scal_choose_by_bits(const slot& bits, const slot& zero, const slot& one);

} // namespace zalvor
