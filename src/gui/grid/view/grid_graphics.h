// Shapes on a Grid lie on the block of all its cells, and scroll with it. In the units Cell, a number is a line counted
// from 0 and a part of that line.
#pragma once

#include "gui/objects/class_routines.h"
#include "platform/windows/geometry.h"

namespace zalvor {

// In the pixels of the Grid's client area, as it is scrolled now.
rect grid_client_rect(object_number grid);                      // of all cells
std::optional<double> grid_cell_place(const cell_query& query); // from the units Cell to pixels, or back

} // namespace zalvor
