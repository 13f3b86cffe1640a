// Keys and the focus, for any window.
#pragma once

#include "gui/objects/class_routines.h"
#include "platform/windows/message.h"

namespace zalvor {

extern const class_routines keyboard_routines;
reply swin_keyboard_procedure(object_number object, message& m); // lies above the class's own

void swin_bring_forward(object_number object); // a ⎕DQ waits for it

} // namespace zalvor
