// A call of a defined function moves to another space (⎕CS), and its local names go along.
#pragma once

#include "memory/values/heldlist.h"

namespace zalvor {

// Makes the space current for whoever runs: until the defined function ends, or in the session for good. The names in
// the list stay where they are, and the new space knows them too until the call ends or moves again.
void ns_move_caller(const slot& space, const held_list& aliased);

} // namespace zalvor
