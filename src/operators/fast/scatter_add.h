// x[i]+←y where positions may repeat: histograms and sums by group.
#pragma once

#include "memory/regs.h"

namespace zalvor {

// Adds the value's items, or its only one, to those of the array at the positions: int64, from 1, and 0 is nowhere.
// With `in_place` the array is written where it lies if its type will do. Nothing can fail after the first addition:
// where a sum might, the answer is false and nothing has changed.
bool op_modassign_scatter_add(slot& array, bool in_place, const slot& positions, const slot& value);

} // namespace zalvor
