// Jumps to a keyword of the running code.
#pragma once

#include "codes/action.h"
#include "core/structures/ctrl_routes.h"

namespace zalvor {

action ctrl_go_to(ctrl_destination to);
action ctrl_jump_past(word keyword); // on with the statement after it

// Lines run from right to left, so the condition of an :ElseIf comes before its keyword. A marker in front of both ends
// the clause above. Goes on behind it, as from an :If that is false.
action ctrl_enter_clause(word marker);

} // namespace zalvor
