// Reverse and rotate.
#pragma once

#include "codes/action.h"

namespace zalvor {

void prim_reverse_axis(unsigned axis); // of the array in the right-argument register

action prim_reverse_last(); // ⌽
action prim_reverse_first();
action prim_rotate_last();
action prim_rotate_first();

} // namespace zalvor
