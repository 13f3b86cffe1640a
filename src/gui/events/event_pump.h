// The interpreter's side of the one wait: what happens around each message that a window gets, and around the events
// of the workspace.
#pragma once

#include "codes/event.h"

#include <functional>

namespace zalvor {

struct queued_message;

// Any APL code may run in these, as synchronous callbacks. They throw what a window procedure throws.
void evt_process_next_message(double seconds = -1);     // waits for it, or for an interrupt
void evt_pump_pending_messages();                       // those that are there
void evt_pump_until(const std::function<bool()>& done); // a modal loop: events are only queued. INTERRUPT ends it.

void evt_ws_event(ws_event event);

} // namespace zalvor
