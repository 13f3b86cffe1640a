// ⎕DQ: runs the events of the running thread until one ends it, or none of its objects is left. ⎕SR waits like it.
#pragma once

#include "gui/events/event_frame.h"
#include "spaces/space.h"

#include <span>

namespace zalvor {

void evt_dq_prepare(std::span<const object_number> objects, event_mode mode); // pushes the frame
action evt_qdq();
action evt_dq_on(object_number object, event_mode mode); // the same for one object; always a transfer
action evt_dq_step();                                    // with its frame on top
bool evt_serves_within(const space_record* space); // some ⎕DQ, in any thread, waits for an object that belongs there

// What a wait for events does in its own way.
struct event_wait {
    void (*park)();     // before an event runs, which may do anything
    bool (*is_over)();  // nothing is left that it waits for
    action (*finish)(); // an item in the frame is the event that has ended it
};
action evt_run_event(held item, const event_wait& wait);
action evt_serve_events(const event_wait& wait); // how each step begins. act_none: there are none now

} // namespace zalvor
