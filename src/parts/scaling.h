// Lengths are written for a screen with 96 dots to the inch. On a denser one whatever draws itself scales them.
#pragma once

#include "platform/windows/geometry.h"

namespace zalvor {

int gui_round_to_pixel(double pixels); // halves go away from zero: programs see that
rect gui_normalised(rect crossed);     // whichever of its edges was given first

int win_dpi_percentage();
void win_choose_dpi_percentage(int percentage); // in place of the screen's own
int win_dpi_scale_always(int pixels);
int win_dpi_unscale_always(int pixels);

} // namespace zalvor
