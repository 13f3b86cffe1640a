// The Root as the screen: its size and abilities, and the font, cursor, edges and units that others inherit. It has no
// window.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines root_routines;

} // namespace zalvor
