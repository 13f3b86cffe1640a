// ⎕USING gives meaning to names that have no value: types, and what .NET calls namespaces.
#pragma once

#include "codes/event.h"
#include "memory/regs.h"

namespace zalvor {

void net_ws_event(ws_event event); // what comes from a file finds its types anew

} // namespace zalvor
