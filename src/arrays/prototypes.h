// What an array's items are like when there are none: the fills of ↑ and expand, and the type of an array.
#pragma once

#include "memory/regs.h"

namespace zalvor {

held prim_type(const slot& array); // the same structure, with zeros and blanks

// What stands for an item of an array that has none; one reference for the caller.
extern held (*const prim_instance_prototype)(held of_class); // a new instance: its constructor runs
held prim_prototype(const slot& array);
held prim_prototype_value(slot& cell);  // of one that stands for a namespace in a prototype
held prim_fill_item(const slot& array); // the same as a scalar, to fill arrays with: NONCE ERROR for namespaces

} // namespace zalvor
