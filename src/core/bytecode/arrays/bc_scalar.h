// Scalar functions. Single numbers are reckoned with in their cells, and vectors go from there straight into a kernel.
#pragma once

#include "core/bytecode/bc_machine.h"

namespace zalvor {

// False: declined.
bool bc_combine_vectors(const bc_instruction* in, bc_value* window); // short ones, or one and a whole number
bool bc_apply_scalar(const bc_instruction* in, bc_value* window);

bc_value bc_fold(unsigned function, bc_value y); // none: not so simple

} // namespace zalvor
