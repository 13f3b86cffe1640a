// Arithmetic on single numbers, without registers, frames and new pockets: the road of loops that count, of one-line
// functions, of recursion on numbers. It evaluates expressions that cannot have an effect, and whenever it meets
// anything else it gives up with nothing changed; then the ordinary reduction does it all.
#pragma once

#include "codes/action.h"

namespace zalvor {

// Applies the function register to the argument registers. True: the answer is in reg.result, the rest is as it was.
bool exec_quick_call();

// Runs lines of the defined function on top, from the one at the token pointer on. Afterwards the token pointer stands
// at a line that needs the ordinary road.
action exec_quick_lines();

} // namespace zalvor
