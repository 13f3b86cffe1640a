// Jumps to a keyword of the running code, which is told by the offset of its code byte, as in ctrl_routes.h.
#pragma once

#include "codes/action.h"
#include "core/structures/ctrl_routes.h"

namespace zalvor {

action ctrl_go_to(ctrl_destination to);
action ctrl_jump_past(word keyword); // on with the statement after it

// From an :If that is false to the condition of its :ElseIf, and likewise to a :Case. `marker` is the clause_end at the
// right end of that condition, where the line begins to run. It ends the clause above: who comes from there leaves the
// structure. This jump goes past it, to the condition.
action ctrl_enter_clause(word marker);

} // namespace zalvor
