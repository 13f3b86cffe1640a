// ⎕SH and ⎕CMD, two names of one function: commands of the operating system.
#pragma once

#include "codes/action.h"

namespace zalvor {

action ap_quad_sh(); // a command for the shell; or a program and a window state, which starts it and goes on

} // namespace zalvor
