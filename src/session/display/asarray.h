// Functions, namespaces and other values that are no arrays, as the arrays that show them.
#pragma once

#include "memory/regs.h"

namespace zalvor {

// Replaces the value, and whatever is no array at any depth inside it, by text. Shared arrays are copied. An object
// of .NET ends its lines with line feeds, after which a session stays in the column: with `to_look_at` they become
// returns.
void disp_as_array(slot& value, bool to_look_at = false);

} // namespace zalvor
