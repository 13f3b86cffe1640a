// What all classes with a window of their own share. Each names `window_routines`, or routines that build on them, as
// its base, and calls gui_make_window in its `create`. What every window does about a property belongs here.
#pragma once

#include "gui/objects/class_routines.h"
#include "platform/windows/window.h"

namespace zalvor {

extern const class_routines window_routines;

window_id gui_parent_window(object_number object); // of the nearest object above it that has one

// The plan gets the object's parent, number and Active. The window stays hidden until `show`. LIMIT ERROR when it
// cannot be made, as without a display.
window_id gui_make_window(object_number object, window_plan plan, procedure first);

object_number gui_object_of_window(window_id window); // or of the nearest window around it; 0: none
object_number gui_current_focus_object();

// How a bar, or a piece of one, is attached when it is only told its Align. Nothing for other classes.
void gui_bar_attach_pattern(gui_settings& of);

} // namespace zalvor
