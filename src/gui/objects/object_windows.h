// Which windows are objects.
#pragma once

#include "gui/objects/object.h"

namespace zalvor {

void win_belongs_to(window_id window, object_number object); // it is that object's own

object_number win_window_object(window_id window);    // the one that it belongs to; 0: none
object_number gui_object_of_window(window_id window); // the same, or else that of the nearest window around it
object_number gui_current_focus_object();
window_id gui_parent_window(object_number object); // of the nearest object above this one that has a window

} // namespace zalvor
