// Compositions of primitives that are computed in one pass, without the array that lies between them. False: it is none
// of these, and its functions are called one after the other.
#pragma once

#include "memory/regs.h"

namespace zalvor {

bool op_atop_fast(held f, held g);                 // (f g) and f⍤g
bool op_fork_fast(held left_tine, held g, held h); // (A g h)

} // namespace zalvor
