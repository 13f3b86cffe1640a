// What the mouse does to any window: clicks, moves, the wheel, context menus, help, gestures and drops. The event comes
// first; the window's class sees the input when no callback has refused it.
#pragma once

#include "gui/objects/class_routines.h"
#include "platform/windows/message.h"

namespace zalvor {

namespace msg {
struct objects_dropped : files_dropped {}; // names of the workspace, from a tool that lets the user drag them
} // namespace msg

extern const class_routines mouse_routines;
reply swin_mouse_procedure(object_number object, message& m);

} // namespace zalvor
