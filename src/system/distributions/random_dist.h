// Arrays of samples from a named distribution: 2 5(16808⌶)'Beta'(3 15).
#pragma once

#include "codes/action.h"

namespace zalvor {

action dist_sample();

} // namespace zalvor
