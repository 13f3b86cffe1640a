// Error traps of :Trap and of error guards.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

namespace zalvor {

// The error numbers are in the right-argument register; `link` is the place in the code where execution goes on.
void ctrl_trap_begin(word link, unsigned depth);
bool ctrl_has_traps(unsigned depth);               // the function on top, from that depth on
void ctrl_end_traps(unsigned depth);               // those
action ctrl_trap_catch(word link, unsigned depth); // the stack has been cut back to the function that set it

} // namespace zalvor
