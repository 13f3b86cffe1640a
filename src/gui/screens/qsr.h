// ⎕SR: the user fills in the form that ⎕SM describes, until a key or a field's rule ends it. It waits like a ⎕DQ, so
// threads and the events of the objects that it names have their turns.
#pragma once

#include "codes/action.h"
#include "codes/event.h"

namespace zalvor {

action scr_sr();
action scr_sr_step();    // with its frame on top
void scr_sr_abandoned(); // an error or a branch takes the frame away

action scr_kl(); // ⎕KL: which key a user presses for a command
void scr_on_ws_event(ws_event event);

} // namespace zalvor
