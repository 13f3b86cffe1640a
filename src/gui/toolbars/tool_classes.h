// The classes ToolControl and ToolButton, and CoolBar and CoolBand, in which ToolControls often lie.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines tool_control_routines, tool_button_routines;
extern const class_routines cool_bar_routines, cool_band_routines;

} // namespace zalvor
