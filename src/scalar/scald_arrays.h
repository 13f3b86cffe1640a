// Dyadic scalar functions of two simple arrays or numbers: arguments in reg.left and reg.right.
#pragma once

#include "scalar/scal.h"

namespace zalvor {

action scal_simple_arrays(unsigned token);

} // namespace zalvor
