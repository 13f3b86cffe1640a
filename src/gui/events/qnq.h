// ⎕NQ, and methods that are called by name: APL code gives the message.
#pragma once

#include "codes/action.h"
#include "gui/objects/object.h"

namespace zalvor {

action evt_qnq();
action evt_finish_nq(); // with its frame on top

// The routine of the external function in the function register; its argument, if any, is in the right register.
action evt_call_method_syntax(object_number object, gui_event::number method);

// Checks a message and gives its item, with one reference. That has no object if the message names a plain namespace.
held evt_new_nq_item(const slot& message);

} // namespace zalvor
