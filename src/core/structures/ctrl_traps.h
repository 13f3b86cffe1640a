// Error traps of :Trap and of error guards.
#pragma once

#include "codes/action.h"
#include "core/structures/ctrl_moves.h"
#include "memory/regs.h"
#include "spaces/stack.h"

#include <functional>

namespace zalvor {

struct trap_place { // where execution goes on after an error
    // Offset in the code of the keyword behind the lines that the trap guards, such as :Else or :EndTrap, or of an
    // error guard's ::. 0: execution goes on nowhere, since the function has changed.
    word link;
    unsigned depth; // how many structures are around the trap
};
// Of the trap that has localised ⎕TRAP in the frame `names`. In a workspace from elsewhere that frame may not tell the
// place: then `record` does, which is the trap's third item in ⎕TRAP.
trap_place ctrl_trap_place(si_frame* names, const pocket* record);

// These are about traps of the function on top.
void ctrl_trap_begin(word link, unsigned depth);     // the error numbers are in reg.right; the rest is its trap_place
void ctrl_end_traps(unsigned depth);                 // those at that depth, and deeper ones
void ctrl_disarm_latest_trap();                      // it has caught an error, which ⎕DMX goes on describing
void ctrl_leave_latest_trap();                       // a jump has left it: see ctrl_left.h
void ctrl_follow_jump(code_pocket* code, word line); // a jump to that line leaves some, or leads back into them
action ctrl_trap_catch(trap_place to);               // the stack has been cut back to the function that set it

// A suspended call goes on in the new code of its function, which has been edited. Its traps move along; an error guard
// does if the line that has taken the place of its own has one, too.
void ctrl_move_traps(si_frame* call, const ctrl_moves& to);
void ctrl_move_guards(si_frame* call, code_pocket* from, code_pocket* to,
                      const std::function<unsigned(unsigned)>& new_line);

} // namespace zalvor
