// Grid: a matrix of values in a scrolling window, which the user edits through other objects. It draws itself and
// handles all input itself: see model/grid_model.h, view/grid_view.h and control/grid_control.h.
#pragma once

#include "codes/action.h"
#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines grid_routines;

action grid_set_header_style(); // the I-beam; it answers the former. All styles look the same here.

// Two of the class's routines, in grid_methods.cpp.
bool grid_method(method_call& call);
bool grid_refused(method_call& call); // instead, when a callback has forbidden the event

} // namespace zalvor
