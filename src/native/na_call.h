// A call of a function that ⎕NA has associated. Each item of the right argument becomes one native argument; the answer
// is the function's result and then its outputs, or the only one of these.
#pragma once

#include "core/doors/external.h"

namespace zalvor {

action na_call(); // of the association in the function register
bool na_runs_no_apl(const na_assoc* association);

} // namespace zalvor
