// The TipField: the small window below the pointer that shows the Tip of an object whose TipObj it is. The mouse does
// not notice it, so a click reaches what lies beneath.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines tip_field_routines;

} // namespace zalvor
