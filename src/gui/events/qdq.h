// ⎕DQ: runs the events of the running thread until one ends it, or none of its objects is left.
#pragma once

#include "gui/events/event_frame.h"

namespace zalvor {

void evt_dq_prepare(std::span<const object_number> objects, event_mode mode); // pushes the frame
action evt_qdq();
action evt_dq_on(object_number object, event_mode mode); // the same for one object; always a transfer
action evt_dq_step();                                    // with its frame on top

} // namespace zalvor
