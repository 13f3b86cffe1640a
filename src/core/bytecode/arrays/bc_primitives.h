// The primitives that are no scalar functions. The commonest cases of the commonest ones have shorter ways than through
// the registers.
#pragma once

#include "core/bytecode/bc_machine.h"

namespace zalvor {

bool bc_apply_primitive(const bc_instruction* in, bc_value* window); // false: declined

} // namespace zalvor
