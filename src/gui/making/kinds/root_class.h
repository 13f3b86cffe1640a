// The Root: the object of #, and the parent of all that have no other. It has no window.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines root_routines;

void gui_init_root_record(); // as in a clear workspace

} // namespace zalvor
