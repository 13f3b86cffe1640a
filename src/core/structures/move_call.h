// A call of a defined function moves to another space (⎕CS, :With), and its local names go along.
#pragma once

#include "memory/values/heldlist.h"
#include "spaces/stack.h"

namespace zalvor {

// ⎕CS makes the space current for whoever runs: until the defined function ends, or in the session for good. The names
// in the list, a and b in 'a' 'b' ⎕CS s, stay where they are, and the new space knows them too until the call ends or
// moves again.
void ns_move_caller(const slot& space, const held_list& aliased);

// The call on top goes into the space of a :With, and back at its end. `previous_space` becomes reg.previous_space.
// `home` is the space around all its :Withs. Local names that refer to a namespace stay there: the function can go on
// using them in the new space, but they are none of that space's own names.
void ns_move_call(context_frame* call, held space, held previous_space, held home);

bool ns_is_own_name(const symtab_entry* entry); // false: it stands for a local name that has stayed at home

} // namespace zalvor
