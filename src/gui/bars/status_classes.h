// The classes ToolBar, StatusBar and StatusField. A field has no window: its bar draws it.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines tool_bar_routines, status_bar_routines, status_field_routines;

} // namespace zalvor
