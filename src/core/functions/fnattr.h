// What is known of a function besides its lines: how it is called, who fixed it and when, its lock.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

namespace zalvor {

void io_stamp_function(slot& function); // fixed now, by the session's user

action io_quad_at();    // ⎕AT
action io_set_stamps(); // service: gives functions the stamps of an array in the form of ⎕AT

} // namespace zalvor
