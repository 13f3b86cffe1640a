// Functions that ⎕WC and ⎕WS bind to events of .NET, and ⎕NQ of these. Like those that x.onElapsed has, they get what
// .NET gives its handlers.
#pragma once

#include "gui/objects/object.h"

namespace zalvor {

void net_bind_events(object_number client); // as its Event property has it
held net_event_property(word handle);       // one reference; empty: nothing is bound

} // namespace zalvor
