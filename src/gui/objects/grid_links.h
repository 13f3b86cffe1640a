// The objects through which the user changes the cells of a Grid.
#pragma once

#include "gui/objects/object.h"

namespace zalvor {

// A control of .NET keeps here the name of its property that holds a cell's value, unless InputProperties say another.
constexpr auto value_property_name = prop::code(kept::first_private);
// And what the control answered right after it had got the current cell's value. If it answers something else later,
// the user has changed it.
constexpr auto value_as_loaded = prop::code(kept::first_private + 1);

void grid_link_input(window_id input, object_number grid); // 0: it serves none any more
object_number grid_served_by(window_id input);             // 0: none
object_number grid_of_object(object_number object);        // itself, or the Grid whose input it is; else 0

} // namespace zalvor
