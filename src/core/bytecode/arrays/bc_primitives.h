// The primitives that are no scalar functions. The commonest cases of the commonest ones have shorter ways than through
// the registers.
#pragma once

#include "core/bytecode/bc_machine.h"

namespace zalvor {

// From the cells `x` and `y` of the instruction into its cell `to`. False: declined, so the token executor does it.
bool bc_apply_primitive(const bc_instruction* in, bc_value* window);
bool bc_execute_numbers(const bc_instruction* in, bc_value* window); // ⍎'1.5' and ⍎'2 ¯3', which call nobody

} // namespace zalvor
