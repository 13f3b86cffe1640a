// Whether two arrays are the same: shape, items at every depth and, where there are none, what stands for them.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

namespace zalvor {

// Numbers are compared as ⎕CT says. Nothing is allocated, so plain pockets serve.
bool prim_match_values(held a, held b);

action prim_match(); // ≡
action prim_not_match();

} // namespace zalvor
