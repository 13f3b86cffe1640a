// Derived functions of short vectors: straight to the kernels, with no preparation.
#pragma once

#include "memory/pocket.h"

namespace zalvor {

// Empty: the function or the arguments are of another kind, or a result doesn't fit. The arguments are as they were,
// but may have moved.
held op_combine_short(held function, const held& left, const held& right); // u∘.+v and its like, u+.×v
held op_combine_neighbours(held function, const held& vector);             // 2-/v and its like
held op_scan_short(held function, const held& vector);                     // ∧\v and ∨\v

} // namespace zalvor
