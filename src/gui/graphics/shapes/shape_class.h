// Poly, Rect, Ellipse, Circle, Marker, Text and Image. They have no window. A window paints those that have a name; the
// others, and all that are made in a Bitmap, a Printer or a Metafile, are drawn once, when they are made.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines shape_routines;

bool gfx_is_shape(object_number object);
rect gfx_object_box(object_number shape);                // in its parent's pixels, with room for its pen
rect gfx_object_body(object_number shape);               // without that
void gfx_draw_likeness(object_number shape, canvas& on); // whatever its DrawMode
void gfx_move_object_by(object_number shape, point by);

} // namespace zalvor
