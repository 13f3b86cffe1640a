// f¨ without a loop over the items.
#pragma once

#include "memory/regs.h"

namespace zalvor {

// The arguments are arrays that have items.
bool op_each_fast(held operand);

// For arguments without items, and operands that needn't be tried on a prototype: of namespaces there is none, and of
// instances it would be a new one.
bool op_each_without_items(held operand);

} // namespace zalvor
