// The methods that need no class: those of the Root, and those that all objects have.
#pragma once

#include "gui/events/methods.h"

namespace zalvor {

bool evt_common_method(method_call& call); // false: it is none of them

} // namespace zalvor
