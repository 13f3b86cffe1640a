// An object that is docked or floated changes its class and its parent, and its name moves along: the Form #.tools
// becomes the SubForm #.main.tools. It keeps its number, its record, its window and all that is in it.
#pragma once

#include "gui/objects/object.h"

namespace zalvor {

bool gui_may_dock_in(object_number host, object_number object); // the host's DockChildren names it, and it can go there
bool gui_can_move_into(object_number host, object_number object); // its name is free there, and the host is not in it
object_number gui_floating_parent(object_number object);          // as UndocksToRoot says

void win_convert_object(object_number object, gui_class to, object_number host); // its window is hidden afterwards

} // namespace zalvor
