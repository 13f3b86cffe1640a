// The Root as the screen: its size and abilities, and the font, cursor, edges and units that others inherit.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines screen_routines;

constexpr int true_colour = -1; // as a number of colours
held gfx_devcaps(extent pixels, extent millimetres, int colours, int percentage);

} // namespace zalvor
