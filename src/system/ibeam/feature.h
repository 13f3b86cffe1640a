// What APL code can learn of the program that runs it.
#pragma once

#include "codes/action.h"

namespace zalvor {

action feat_report(); // a namespace. ⍵ is 1 for BuiltFor, how it was built; 2 for RunningOn, its process; 3 for both
action rt_module_file_name(); // the path of the program

} // namespace zalvor
