// A call of a function that ⎕NA has associated. Each item of the right argument becomes one native argument; the answer
// is the function's result and then its outputs, or the only one of these.
#pragma once

#include "codes/action.h"

namespace zalvor {

action na_call();       // of the association in the function register
bool na_call_at_once(); // the same, unless it might run APL code or wait

} // namespace zalvor
