// Shapes on a Grid lie on the block of all its cells, and scroll with it. In the units Cell, a number is a line counted
// from 0 and a part of that line.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/geometry.h"

namespace zalvor {

// In the pixels of the Grid's client area, as it is scrolled now.
rect grid_client_rect(object_number grid);
double grid_cell_to_pixel(object_number grid, direction along, double cell);
double grid_pixel_to_cell(object_number grid, direction along, double pixel);

} // namespace zalvor
