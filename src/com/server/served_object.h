// Namespaces as objects for other programs: an OLEServer, a copy of one that a program has asked for, or any namespace
// that is handed over as a value. Its functions are methods, its variables properties.
#pragma once

#include "codes/event.h"
#include "com/component.h"
#include "gui/objects/object.h"

namespace zalvor {

com_object ole_dispatch_of_space(held space); // the same one as long as somebody has it

// Tells all who listen to the namespace's object, and answers the status of the last. Where an argument is declared as
// a reference (ZALVOR_VT_BYREF), they may change it, and `arguments` has the new value then.
std::int32_t ole_fire_event(held space, std::u16string_view event, slot& arguments);

bool ole_is_served(const zalvor_object* object); // an object that this program serves

void ole_control_gone(object_number control); // calls of its object fail from now on
void srv_ws_event(ws_event event);            // what was served is gone with its workspace

} // namespace zalvor
