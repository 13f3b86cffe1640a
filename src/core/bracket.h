// Brackets to the right of a value.
#pragma once

#include "codes/action.h"

namespace zalvor {

action idx_bracket_index(); // A[I;J]: A in the left-argument register, I in the right one, the others on the stack
action idx_squad();         // I⌷A
action idx_materialise();   // ⌷A

} // namespace zalvor
