// Where objects are now, in the pixels of their parent's client area. The rectangle of a Form or SubForm is its client
// area; that of any other window includes its frame.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/geometry.h"

namespace zalvor {

rect gui_object_pixel_rect(object_number object);
rect gui_get_rect(object_number object); // its inside, from (0, 0): the client area, or the screen for the Root
rect gui_get_screen_rect(object_number object);
bool gui_is_placed_by_client_area(object_number object);
rect gui_client_to_window_rect(object_number object, rect place);
rect gui_window_to_client_rect(object_number object, rect window);

struct shape_box { // the gui_native of a shape: what it covers, with room for its pen
    rect bounds;
};
inline rect gfx_object_box(object_number shape) { return gui_native<shape_box>(shape).bounds; }

struct drawn_place { // the gui_native of a rectangle that its parent draws
    rect now;
};

void gui_change_coord(object_number object, gui_coord_mode was); // its own has been set; tells all that inherit it

} // namespace zalvor
