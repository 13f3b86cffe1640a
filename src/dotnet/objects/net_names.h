// ⎕USING gives meaning to names that have no value: types, and what .NET calls namespaces.
#pragma once

#include "codes/event.h"
#include "memory/regs.h"

#include <string>

namespace zalvor {

word net_find_type(const std::u16string& name); // as ⎕USING has it, or by its full name; 0: there is none
void net_ws_event(ws_event event);              // what comes from a file finds its types anew

} // namespace zalvor
