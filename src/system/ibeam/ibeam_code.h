// Services of ⌶ for tools that work with code.
#pragma once

#include "codes/action.h"

namespace zalvor {

action tok_tokenise_ibeam(); // the text of each token of a line, or of several lines
action ibeam_run_now();      // a named function runs at once, in a loop of its own
action ibeam_nested_parser();
action si_stack_probe();

} // namespace zalvor
