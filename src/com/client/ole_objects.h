// Objects of other programs in the workspace: each is an OLEClient with a namespace of its own.
#pragma once

#include "com/types/tlib_model.h"
#include "com/values/component.h"
#include "memory/regs.h"

namespace zalvor {

// One reference; 0 for null. LIMIT or DOMAIN ERROR: no namespace could be made for it.
held com_dispatch_to_array(zalvor_object* object, const tlib_type* declared = nullptr);

// A reference or the name of an object that other programs know, ⎕NULL or 0 for null.
com_object com_value_to_object(slot& value);

} // namespace zalvor
