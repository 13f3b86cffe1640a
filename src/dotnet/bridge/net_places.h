// What .NET refers to by a number: callbacks, and namespaces that are no objects of its own. It tells when it no longer
// needs one, as often as it was sent.
#pragma once

#include "memory/regs.h"

namespace zalvor {

word net_place_callback(const slot& callback); // a number of its own
word net_place_space(const slot& space);       // the same one for as long as .NET has it
held net_placed(word number);                  // borrowed; empty: there is none

bool net_has_sent_places(); // so many that it is time to ask .NET which it still needs
void net_drop_place(word number);
void net_forget_places();

} // namespace zalvor
