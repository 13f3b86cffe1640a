// Services of ⌶ for tools that work with code.
#pragma once

#include "codes/action.h"

namespace zalvor {

action tok_tokenise_ibeam(); // the text of each token of a line, or of several lines
action ibeam_run_now();      // 800⌶'f' 3 runs f 3 at once, in a loop of its own; 800⌶'f' gives the function f

// Both only ever raise INTERNAL ERROR with a text such as "STACK OVERFLOW: at depth 3071". The stack isn't filled.
action ibeam_nested_parser(); // 801⌶: "trying to add a new parser", though nothing is added
action si_stack_probe();      // 1301⌶0: the depth at which a recursion of our C++ code would end; 1301⌶1: depth 0

} // namespace zalvor
