// Error traps of :Trap and of error guards.
#pragma once

#include "codes/action.h"
#include "core/structures/ctrl_moves.h"
#include "memory/regs.h"
#include "spaces/stack.h"

#include <functional>

namespace zalvor {

struct trap_place { // in the code, where execution goes on; 0: nowhere, since the function has changed
    word link;
    unsigned depth;
};
// Of the trap that has localised ⎕TRAP in the frame `names`. In a workspace from elsewhere that frame may not tell the
// place: then `record` does, which is the trap's third item in ⎕TRAP.
trap_place ctrl_trap_place(si_frame* names, const pocket* record);

// The error numbers are in the right-argument register; `link` is the place in the code where execution goes on.
void ctrl_trap_begin(word link, unsigned depth);
void ctrl_end_traps(unsigned depth); // of the function on top, from that depth on
void ctrl_disarm_latest_trap();      // of it: it has caught an error, which ⎕DMX goes on describing
void ctrl_leave_latest_trap();       // a jump has left it: see ctrl_left.h
void ctrl_follow_jump(code_pocket* code, word line);
action ctrl_trap_catch(trap_place to); // the stack has been cut back to the function that set it

// A call goes on in other code. So do its traps, and its error guards if the line that takes the place of theirs has
// one, too.
void ctrl_move_traps(si_frame* call, const ctrl_moves& to);
void ctrl_move_guards(si_frame* call, code_pocket* from, code_pocket* to,
                      const std::function<unsigned(unsigned)>& new_line);

} // namespace zalvor
