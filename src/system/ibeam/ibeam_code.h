// Services of ⌶ for tools that work with code.
#pragma once

#include "codes/action.h"

namespace zalvor {

action tok_tokenise_ibeam(); // the text of each token of a line, or of several lines
action ibeam_run_now();      // 800⌶'f' 3 runs f 3 at once, in a loop of its own; 800⌶'f' gives the function f

// Both fail as a full machine stack does, without filling it: STACK OVERFLOW, and what was going on.
action ibeam_nested_parser();
action si_stack_probe(); // at which depth a recursion would end

} // namespace zalvor
