// Settings that an object takes from its parents unless it has its own.
#pragma once

#include "codes/action.h"
#include "gui/objects/object.h"

namespace zalvor {

gui_edge_style gui_get_edge_style(object_number object);   // none below an object that has none
gui_edge_style gui_get_border_style(object_number object); // as far as it is drawn outside the object

gui_coord_mode gui_get_coord(object_number object);  // never Inherit or Pixel
gui_coord_mode gui_pixel_type(gui_coord_mode coord); // Pixel becomes the kind of pixel that it stands for
action gui_set_pixel_type();                         // the I-beam that chooses that; it answers the former

} // namespace zalvor
