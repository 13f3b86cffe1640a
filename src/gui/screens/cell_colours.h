// The colours of a character's cell on the screen of ⎕SM, by their numbers. Number 0 is the usual one: light grey on
// black in a window, and whatever a terminal has.
#pragma once

#include "gui/screens/form/form_fields.h"
#include "platform/windows/drawing/bitmap.h"

namespace zalvor {

constexpr int usual_colour = 0;
inline int scr_text_number(video of) { return int(of >> 16 & 0xFF); }
inline int scr_ground_number(video of) { return int(of >> 8 & 0xFF); }

colour scr_text_colour(int number);
colour scr_ground_colour(int number);

} // namespace zalvor
