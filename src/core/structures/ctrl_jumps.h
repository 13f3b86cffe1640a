// Jumps to a keyword of the running code.
#pragma once

#include "codes/action.h"
#include "core/structures/ctrl_routes.h"

namespace zalvor {

action ctrl_go_to(ctrl_destination to);
action ctrl_jump_past(word keyword); // on with the statement after it

// From an :If that is false to the condition of its :ElseIf, and likewise to a :Case. Lines run from right to left, so
// the condition comes before its keyword, and before both comes the marker (control::clause_end) where the clause above
// ends. Who comes by this jump passes it.
action ctrl_enter_clause(word marker);

} // namespace zalvor
