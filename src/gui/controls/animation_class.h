// Animation: a window that plays a silent clip.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines animation_routines;

} // namespace zalvor
