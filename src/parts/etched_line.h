// A line that looks cut into the surface, between bars and captions and what lies beside them.
#pragma once

#include "platform/windows/drawing/canvas.h"

namespace zalvor {

constexpr int etched_line_width = 2;
void gfx_draw_etched_line(canvas& on, point from, point to); // its light half lies below it, or to its right

} // namespace zalvor
