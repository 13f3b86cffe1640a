// Functions, namespaces and other values that are no arrays, as the arrays that show them.
#pragma once

#include "memory/regs.h"

namespace zalvor {

// Replaces the value, and whatever is no array at any depth inside it, by text. Shared arrays are copied.
void disp_as_array(slot& value);

} // namespace zalvor
