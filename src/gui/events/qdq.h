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

// What ⎕DQ and ⎕SR do differently while they wait for events.
struct event_wait {
    void (*park)();     // before each event, whose callback may do anything: puts aside what has been reached
    bool (*is_over)();  // true: nothing is left to wait for
    action (*finish)(); // pops the frame and gives the result. An item in it is the event that has ended the wait
};
action evt_run_event(held item, const event_wait& wait);
action evt_serve_events(const event_wait& wait); // how each step begins. act_none: no event is left now

} // namespace zalvor
