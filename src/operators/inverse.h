// f⍣¯1. No inverse function is made: each call looks at f, and computes what f turns into the argument. Where f isn't
// one-to-one, f of the answer must give the argument: ×⍣¯1⊢1 is 1, but ×⍣¯1⊢5 is a DOMAIN ERROR.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

namespace zalvor {

action op_inverse(); // f⍣¯1 is in reg.function, its arguments in reg.left and reg.right

} // namespace zalvor
