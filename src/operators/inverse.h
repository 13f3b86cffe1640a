// f⍣¯1. An inverse is never a value: what the function at hand calls for is done in place of the call, and where a
// function isn't one-to-one the result must map back.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

namespace zalvor {

action op_inverse(); // f⍣¯1 is in the function register

} // namespace zalvor
