// Edit: a field of one line or of many. Classes that add to a field build on it.
#pragma once

#include "gui/common/window_class.h"

namespace zalvor {

extern const class_routines edit_routines;

// A class that adds to a field has these routines and a `create` of its own, which calls gui_create_edit. `own` then
// gets the field's messages, and hands those that it doesn't serve to gui_edit_procedure.
extern const class_routines any_edit_routines;
void gui_create_edit(object_number object, object_procedure own, window_style style = {});
reply gui_edit_procedure(object_number object, message& m);

} // namespace zalvor
