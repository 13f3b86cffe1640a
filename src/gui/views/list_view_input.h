// What the user does to a ListView alone: clicks on its titles, sizing its columns and dragging its items.
#pragma once

#include "gui/objects/class_routines.h"
#include "platform/windows/controls/view_controls.h"

namespace zalvor {

list_view_control& lv_control(object_number list);
reply lv_procedure(object_number list, message& m);

// A width in the object's units, or one of these.
constexpr double fit_with_title = -3, fit_contents = -2, usual_size = -1;
void lv_set_column_size(object_number list, int column, double size);

} // namespace zalvor
