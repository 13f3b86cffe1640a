// f¨ without a call of f for each item: ≢¨x, or ⌽¨ of a list of words. False: f has to be called.
#pragma once

#include "memory/regs.h"

namespace zalvor {

// The arguments are arrays that have items, in reg.right and, for a dyadic call, reg.left. The result is in reg.result.
bool op_each_fast(held operand);

// For arguments without items, and operands that needn't be tried on a prototype: of namespaces there is none, and of
// instances it would be a new one.
bool op_each_without_items(held operand);

} // namespace zalvor
