// Colours, background pictures and cursors of objects, and the painting of what lies on a window.
#pragma once

#include "gui/objects/class_routines.h"
#include "platform/windows/drawing/canvas.h"

namespace zalvor {

struct cursor;

extern const class_routines look_routines;

colour gui_object_fg_colour(object_number object); // its own, or its class's
colour gui_object_bg_colour(object_number object);

double gui_opacity_of(object_number object); // from 0 to 1, as its AlphaBlend says
alignment gui_alignment_of(gui_justify justify);

// Of a Bitmap, an Icon or a Metafile, else null. Of a pair of icons, the large one. A Cursor has a gui_native<cursor>.
image gui_image_of(held name_or_reference, std::optional<extent> size_of_metafile = {});

cursor gui_object_cursor(object_number object);             // as its CursorObj says
void gui_apply_cursor(object_number object);                // the Root's goes before all others
void gui_dress_window(object_number object);                // colours and cursor, as its properties say
void gui_show_cursor_at(object_number object, point mouse); // its own, or that of a drawn child there
void gui_redraw_edges(object_number object);                // and of all below it: their colours depend on them

void ctl_draw_picture(canvas& on, object_number object, rect area); // its Picture, laid out as that property says
void gfx_paint_background_picture(object_number object, canvas& on);
// Draws the borders of the object's children, and the children that have no window of their own.
void gfx_paint_object(object_number object, canvas& on, const region& area);

// The uppermost visible child without a window that lies there and passes the test; 0: none.
object_number gui_drawn_child_at(object_number parent, point at, const std::function<bool(object_number)>& test);

} // namespace zalvor
