// Compositions of primitives that are computed in one pass, without the array that lies between them: x(∨/=)y, say. The
// arguments are in their registers. True: the value is in reg.result. False: it is none of these compositions, and its
// functions are to be called one after the other.
#pragma once

#include "memory/regs.h"

namespace zalvor {

bool op_atop_fast(held f, held g);                 // (f g) and f⍤g
bool op_fork_fast(held left_tine, held g, held h); // (A g h)

} // namespace zalvor
