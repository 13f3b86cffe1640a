// The method Browse reads a file that describes types of other programs. The session knows them from then on, and an
// OLEClient goes by them in place of what its object says of itself. Also here: what the Root tells of registered
// classes.
#pragma once

#include "gui/events/methods.h"
#include "gui/objects/class_routines.h"

namespace zalvor {

bool ole_browse_method(method_call& call); // false: it is another method

extern const class_routines com_root_routines;

} // namespace zalvor
