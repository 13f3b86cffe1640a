// Browse: types from files, for the session to know and for an OLEClient to use in place of what its object says. And
// what the Root tells of classes that are registered.
#pragma once

#include "gui/events/methods.h"
#include "gui/objects/class_routines.h"

namespace zalvor {

bool ole_browse_method(method_call& call); // false: it is another method

extern const class_routines com_root_routines;

} // namespace zalvor
