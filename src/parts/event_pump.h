// The interpreter's side of the one wait: what happens around each message that a window gets.
#pragma once

#include <functional>

namespace zalvor {

struct queued_message;

// Any APL code may run in these, as synchronous callbacks. They throw what a window procedure throws.
void evt_process_next_message(double seconds = -1); // waits for it, or for an interrupt
void evt_pump_pending_messages();                   // those that are there

// A modal loop: events are only queued. It asks after each message, and at the latest after so many seconds. It doesn't
// outlast an interrupt, nor the session.
void evt_pump_until(const std::function<bool()>& done, double seconds = -1);

// A filter sees each message before its window does, the latest filter first. True: it goes no further.
using message_filter = bool (*)(queued_message& taken);
void evt_add_message_filter(message_filter filter); // for good

void evt_start_pump(); // from now on all that waits dispatches through the filters

} // namespace zalvor
