// APL code that runs in the middle of a statement which doesn't know of it: getters and setters, triggers, destructors,
// callbacks. The statement is put aside in a frame, the code runs in the same loop, and the statement goes on as it
// was.
#pragma once

#include "core/exec.h"

namespace zalvor {

struct detour_frame : slots_frame { // a space frame lies below it
    // All but reg.code.
    held registers[register_count - 1];
    held function, pending_function;
    held own[2]; // for whoever begins the detour
    word resume; // an action
    word target; // number of the register that takes the answer; 0: nobody wants one
    word statement_offset;
    word returned;
    exec_modes modes;
    static constexpr unsigned held_words = register_count + 3;
};

// Afterwards the registers are empty, and the current space may be changed freely. When the code has ended the frame is
// on top again, and op_dispatch_derived goes on by its entry type: for entry::detour with exec_end_detour.
detour_frame* exec_begin_detour(unsigned entry_type, action resume, slot* answer_register = nullptr);
action exec_end_detour();                             // puts everything back, and answers `resume`
exec_modes* exec_modes_put_aside_in(si_frame* frame); // null when it is no detour

// Calls the function in the function register with the argument registers; a niladic one goes without them.
action exec_call_value();

} // namespace zalvor
