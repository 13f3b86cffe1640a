// f¨ without a loop over the items.
#pragma once

#include "memory/regs.h"

namespace zalvor {

// The arguments are arrays that have items.
bool op_each_fast(held operand);

} // namespace zalvor
