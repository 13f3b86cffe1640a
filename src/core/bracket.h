// Brackets to the right of a value. Where x[i]←v can't be done at once, a proxy stands for x: see selassi.h.
#pragma once

#include "arrays/select/index.h"
#include "codes/action.h"

namespace zalvor {

action idx_bracket_index(); // A[I;J]: A in the left-argument register, I in the right one, the others on the stack
void idx_select_values(index_lists& lists); // from the array in the left-argument register
void idx_select_places(
    index_lists& lists);  // from the proxy there, which goes to the result register with the new positions
action idx_squad();       // I⌷A
action idx_materialise(); // ⌷A

} // namespace zalvor
