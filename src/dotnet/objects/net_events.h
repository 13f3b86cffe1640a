// The property Event binds functions to the events of a .NET object, as x.onElapsed←'tick' does: they get the arguments
// that .NET gives its handlers. ⎕NQ of such an event calls them, too.
#pragma once

#include "gui/objects/object.h"

namespace zalvor {

void net_bind_events(object_number client); // as its Event property has it
held net_event_property(word handle);       // its value, one reference; empty: nothing is bound

} // namespace zalvor
