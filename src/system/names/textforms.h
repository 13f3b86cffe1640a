// The text forms of functions.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

namespace zalvor {

held io_function_representation(held function); // as ⎕NR gives it

action io_quad_nr(); // a vector of lines
action io_quad_cr(); // a matrix
action io_quad_vr(); // numbered, between two ∇, in one text

} // namespace zalvor
