// ListTypeLibs and DeleteTypeLib, which objects of several classes have.
#pragma once

#include "gui/events/methods.h"

namespace zalvor {

bool tlib_method(method_call& call); // false: it is another

} // namespace zalvor
