// Where scripts come from and how they are kept: ⎕FIX of lines or of a file, and ⎕SRC.
#pragma once

#include "codes/action.h"

namespace zalvor {

action sysfn_fix();
action sysfn_src();

} // namespace zalvor
