// Lines of one pixel and plain areas, written straight into an image. Qt's lines are slow, include their last point,
// and draw corners twice, so that inverted ones cancel; its raster operations go wrong on pixels that aren't opaque.
#pragma once

#include "platform/windows/drawing/canvas.h"

namespace zalvor::qt {

struct line_target {
    pixel_grid& pixels;
    point origin; // where (0, 0) lies in them
    rect clip;    // in them
    raster_op how;
};
// `of` is asked whether the drawing has been abandoned.
void draw_thin_lines(const line_target& on, std::span<const point> points, const pen& with, const canvas& of);
void fill_plainly(const line_target& on, rect area, colour ink);

std::span<const int> dashes_of(line_style style); // drawn, left out, drawn...; none for a whole line

} // namespace zalvor::qt
