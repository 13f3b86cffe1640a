// The events that a class says it raises, for hosts that bind to its instances. Both methods are reached through ⎕NQ,
// work on the current space, and find the whole message in reg.right: object, method, arguments.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

#include <string_view>

namespace zalvor {

action oo_set_event_info(); // the event's name, and perhaps a pair of a name and a type for each parameter
action oo_get_all_events(); // for each its name and such pairs, the first of them for its result

bool oo_declares_event(held instance, std::u16string_view name); // its class does, or one that this derives from

held oo_event_value(slot& cell); // what the event's name gives when it is read; see program/tables/cell_table.cpp

} // namespace zalvor
