// NetControl: a control of Windows Forms among ours. It draws itself and takes its own input.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines net_control_routines;

} // namespace zalvor
