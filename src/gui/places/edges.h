// The three-dimensional borders of EdgeStyle. That of most objects lies outside them, and their parent draws it.
#pragma once

#include "gui/objects/object.h"
#include "parts/etched_line.h"

namespace zalvor {

int gui_edge_width(gui_edge_style style);
int gui_border_width(object_number object);       // 0 also for a Recess that the object's window draws by itself
int gui_outer_border_width(object_number object); // 0 also for containers, which draw theirs inside

void gfx_draw_3d_border(canvas& on, rect outer, gui_edge_style style, int width = 0); // 0: the style's own
void gfx_draw_child_border(canvas& of_parent, object_number child);

} // namespace zalvor
