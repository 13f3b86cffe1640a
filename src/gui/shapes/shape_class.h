// Poly, Rect, Ellipse, Circle, Marker, Text and Image. They have no window. A window paints those that have a name; the
// others, and all that are made in a Bitmap, a Printer or a Metafile, are drawn once, when they are made.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines shape_routines;

rect gfx_object_body(object_number shape);               // as gfx_object_box, but without the room for its pen
void gfx_draw_likeness(object_number shape, canvas& on); // whatever its DrawMode
void gfx_move_object_by(object_number shape, point by);

} // namespace zalvor
