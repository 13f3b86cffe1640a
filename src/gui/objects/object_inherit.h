// Settings that an object takes from its parents unless it has its own.
#pragma once

#include "codes/action.h"
#include "gui/objects/object.h"

namespace zalvor {

gui_edge_style gui_get_edge_style(object_number object);   // none below an object that has none
gui_edge_style gui_get_border_style(object_number object); // as far as it is drawn outside the object

gui_coord_mode gui_get_coord(object_number object);  // never Inherit or Pixel
gui_coord_mode gui_pixel_type(gui_coord_mode coord); // Pixel becomes RealPixel or ScaledPixel
action gui_set_pixel_type();                         // 2035⌶'RealPixel' chooses which; it answers the former choice

} // namespace zalvor
