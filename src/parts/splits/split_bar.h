// The window of a bar between two panes. The panes follow while the user drags it.
#pragma once

#include "parts/splits/split_tree.h"

namespace zalvor {

window_id split_create_bar(window_id container, const split_bar& as);
void split_dress_bar(window_id bar, const split_bar& as); // its colour, and whether it shows and can be dragged

} // namespace zalvor
