// ⎕USING gives meaning to names that have no value: types, and what .NET calls namespaces.
#pragma once

#include "codes/event.h"
#include "memory/regs.h"

#include <string>

namespace zalvor {

word net_find_type(const std::u16string& name); // as ⎕USING has it, or by its full name; 0: there is none
word net_find_type_again(const slot& space);    // one that came from a file, or whose AppDomain has gone; 0: no type
void net_ws_event(ws_event event);              // what comes from a file finds its types anew
void net_expunge_all_types();                   // their names, in all namespaces

} // namespace zalvor
