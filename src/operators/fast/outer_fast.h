// ∘.g without a loop over the pairs.
#pragma once

#include "memory/regs.h"

namespace zalvor {

bool op_outer_fast(held operand, unsigned rank, const word* shape); // the result's shape

// Whether both arguments are nested, and their items match just when they are the same: no tolerance can play a part.
bool op_outer_exact_items();

// Then each item may be replaced by a number, the same for items that match.
void op_number_items();

} // namespace zalvor
