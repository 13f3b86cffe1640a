// Auxiliary processors: programs that offer functions to the workspace. A processor lives as long as one of its
// functions does. It is called with the arguments in the serialised form, and answers so.
#pragma once

#include "codes/action.h"

namespace zalvor {

action ap_start_processor(); // program ⎕SH arguments
action ap_call_processor();  // the function in the function register

} // namespace zalvor
