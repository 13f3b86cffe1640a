// Reductions of simple arrays within one loop: + - × ⌈ ⌊ ∨ ∧ of numbers, and logic on booleans.
#pragma once

#include "kernels/kern_table.h"
#include "operators/reduce/fold.h"

#include <optional>

namespace zalvor {

// From the right register to the result register, along an axis of at least two items. False: not here.
bool op_reduce_fast(unsigned function, const axis_layout& l, unsigned axis);

// f/ of a vector of numbers with at least two items. None: it takes more than a kernel.
std::optional<double> op_fold_vector(unsigned function, const pocket* vector);

std::optional<kernels::fold_op> op_fold_kernel(unsigned function);
void op_require_finite(const double* items, word count); // DOMAIN ERROR otherwise

} // namespace zalvor
