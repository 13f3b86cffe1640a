// ∘.g without a loop over the pairs.
#pragma once

#include "memory/regs.h"

namespace zalvor {

// Makes the result from the arguments in their registers; rank and shape are the result's. False: the operand is to be
// called for each pair.
bool op_outer_fast(held operand, unsigned rank, const word* shape);

// Whether both arguments are nested, and their items match just when they are the same: no tolerance can play a part.
bool op_outer_exact_items();

// If so, this replaces each item of both arguments by a number, the same for items that match.
void op_number_items();

} // namespace zalvor
