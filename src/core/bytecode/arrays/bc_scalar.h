// Scalar functions. Single numbers are reckoned with in their cells, and vectors go from there straight into a kernel.
#pragma once

#include "core/bytecode/bc_machine.h"

namespace zalvor {

// Both do all that the instruction says: they take its arguments from their cells, and put the answer into its cell.
// False: declined. The first one is faster, so it is tried first. It is for short vectors only: two, one with a whole
// number or a character, or one alone.
bool bc_combine_vectors(const bc_instruction* in, bc_value* window);
bool bc_apply_scalar(const bc_instruction* in, bc_value* window); // any arguments

bc_value bc_fold(unsigned function, bc_value y); // function/y of a vector; none: the operator itself has to do it

} // namespace zalvor
