// Jumps to a keyword of the running code.
#pragma once

#include "codes/action.h"
#include "core/structures/ctrl_routes.h"

namespace zalvor {

action ctrl_go_to(ctrl_destination to);
action ctrl_jump_past(word keyword);   // on with the statement after it
action ctrl_enter_clause(word marker); // on behind the marker that ends the clause before

} // namespace zalvor
