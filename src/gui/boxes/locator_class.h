// The Locator: when a ⎕DQ names it, the user points at a place in its parent, or sweeps out or moves a line, rectangle
// or ellipse, until a mouse button is released or a key pressed.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines locator_routines;

} // namespace zalvor
