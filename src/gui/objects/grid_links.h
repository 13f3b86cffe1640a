// The objects through which the user changes the cells of a Grid.
#pragma once

#include "gui/objects/object.h"

namespace zalvor {

void grid_link_input(window_id input, object_number grid); // 0: it serves none any more
object_number grid_served_by(window_id input);             // 0: none
object_number grid_of_object(object_number object);        // itself, or the Grid whose input it is; else 0

} // namespace zalvor
