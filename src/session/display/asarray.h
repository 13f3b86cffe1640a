// Functions, namespaces and other values that are no arrays, as the arrays that show them.
#pragma once

#include "memory/regs.h"

namespace zalvor {

// Replaces the value, and whatever is no array at any depth inside it, by text. Shared arrays are copied. The text
// of a .NET object has line feeds between its lines, after which a session would go on in the same column. With
// `to_look_at` they become returns, so that each line begins at the left.
void disp_as_array(slot& value, bool to_look_at = false);

} // namespace zalvor
