// Reductions of simple arrays within one loop: + - × ⌈ ⌊ ∨ ∧ of numbers, and logic on booleans. A function is given by
// its token.
#pragma once

#include "kernels/kern_table.h"
#include "operators/reduce/fold.h"

#include <optional>

namespace zalvor {

// From the right register to the result register, along an axis of at least two items. False: no loop here can do it,
// and the function is to be applied item by item.
bool op_reduce_fast(unsigned function, const axis_layout& l, unsigned axis);

// f/ of a vector of numbers with at least two items. None: no kernel can do it, or its answer is out of range or would
// have to be a decimal.
std::optional<double> op_fold_vector(unsigned function, const pocket* vector);

std::optional<kernels::fold_op> op_fold_kernel(unsigned function); // for + - × ⌈ ⌊
void op_require_finite(const double* items, word count);           // DOMAIN ERROR otherwise

} // namespace zalvor
