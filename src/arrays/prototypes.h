// What an array's items are like when there are none: the fills of ↑ and expand, and the type of an array.
#pragma once

#include "memory/regs.h"

namespace zalvor {

held prim_type(const slot& array); // the same structure, with zeros and blanks

// What stands for an item of an array that has none; one reference for the caller. A new instance stands for an
// instance of a class, and nothing for a plain namespace: NONCE ERROR when one is needed.
extern held (*const prim_instance_prototype)(held of_class); // makes the new instance: its constructor runs
held prim_prototype(const slot& array); // as an empty array keeps it: a cell is in the place of each namespace
held prim_prototype_value(slot& cell);  // what such a cell stands for, when somebody reads it
held prim_fill_item(const slot& array); // a scalar to fill arrays with; new instances are made at once

} // namespace zalvor
