// Edit: a field of one line or of many. Classes that add to a field build on it.
#pragma once

#include "gui/common/window_class.h"

namespace zalvor {

extern const class_routines edit_routines;

extern const class_routines any_edit_routines; // all but `create`
void gui_create_edit(object_number object, object_procedure own, window_style style = {});
reply gui_edit_procedure(object_number object, message& m); // for what that procedure leaves

} // namespace zalvor
