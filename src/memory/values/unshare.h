// Before a pocket is written in place, and after one was built item by item.
#pragma once

#include "memory/regs.h"

namespace zalvor {

bool pock_is_private(const pocket* p);        // may be written in place
void pock_unshare(slot& s);                   // afterwards nobody else refers to the pocket in the slot
void pock_unshare(held& root);                // for words of the register block, never for words inside pockets
void pock_simplify(slot& s);                  // a nested array of simple scalars becomes the simple array
element_type pock_common_type(unsigned mask); // holds every element type whose bit is set

} // namespace zalvor
