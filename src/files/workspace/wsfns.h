// The system functions that save, load and copy. Those that touch the stack return an action, and the executor's loop
// calls back when no native frame holds anything any more.
#pragma once

#include "codes/action.h"

namespace zalvor {

action io_quad_save(); // ⎕SAVE
action io_quad_load(); // ⎕LOAD
action sysfn_cy();     // ⎕CY

action ibeam_compiler_switch(); // 2400⌶: whether a save clears stops, traces and monitors; in reg.compiler_control
action cmd_continue_switch();   // whether a session that is told to end saves CONTINUE

} // namespace zalvor
