// Timer: an object that raises its event every Interval milliseconds, or once.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines timer_routines;

} // namespace zalvor
