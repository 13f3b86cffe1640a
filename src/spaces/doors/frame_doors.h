// What hangs on the stack, or is shown of it, and is looked after by others. core/structures/ and core/errors/ answer.
#pragma once

#include "memory/layouts.h"

namespace zalvor {

struct context_frame;
void ctrl_discard_structures(context_frame* function); // the function is left: spaces entered by :With are left too

// One reference for the caller each.
held ctrl_trap_visible_value(held trap); // what ⎕TRAP shows of the traps in force
held dmx_value();                        // ⎕DMX

} // namespace zalvor
