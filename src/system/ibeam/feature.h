// What APL code can learn of the program that runs it.
#pragma once

#include "codes/action.h"

namespace zalvor {

action feat_report();         // a namespace; ⍵ adds 1: BuiltFor, how it was built, and 2: RunningOn, its process
action rt_module_file_name(); // the path of the program

} // namespace zalvor
