// SM: the place in a form of the program where ⎕SM shows.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines sm_routines;

object_number scr_hosting_form(); // around the object that shows the screen; 0: none does

} // namespace zalvor
