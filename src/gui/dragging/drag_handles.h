// The one selected object. If it is Sizeable, eight black squares frame it, by which the user gives it another size.
#pragma once

#include "gui/objects/object.h"

namespace zalvor {

bool ctl_select_object(object_number object);      // the former loses its handles, even if this one is refused
bool ctl_deselect_object(object_number object);    // false: it was not selected
void ctl_place_drag_handles(object_number object); // it has been moved, shown or hidden

} // namespace zalvor
