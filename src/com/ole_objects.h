// Objects as values: one of another program becomes an OLEClient with a namespace of its own, and a namespace of ours
// an object for others. Doors to client/ and server/, for those who turn values into others.
#pragma once

#include "com/component.h"
#include "com/types/tlib_model.h"
#include "memory/regs.h"

namespace zalvor {

// One reference; 0 for null. LIMIT or DOMAIN ERROR: no namespace could be made for it.
held com_dispatch_to_array(zalvor_object* object, const tlib_type* declared = nullptr);

// A reference or the name of an object that other programs know, ⎕NULL or 0 for null.
com_object com_value_to_object(slot& value);

} // namespace zalvor
