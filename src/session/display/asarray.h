// Functions, namespaces and other values that are no arrays, as the arrays that show them.
#pragma once

#include "memory/regs.h"

namespace zalvor {

// Replaces the value, and whatever is no array at any depth inside it, by text. Shared arrays are copied. What is only
// looked at has its lines below each other, even if its own text has them otherwise.
void disp_as_array(slot& value, bool to_look_at = false);

} // namespace zalvor
