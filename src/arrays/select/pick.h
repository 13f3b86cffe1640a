// Single items by their coordinates, also deep inside nested arrays.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

namespace zalvor {

action idx_pick(); // I⊃A

// A[I] with a nested I: one item of A for each item of I, which holds its coordinates or a path to it. The array in the
// left-argument register, I in the right one.
void idx_choose_or_reach(word origin);
void idx_choose_or_reach_places(word origin); // where they lie: positions or paths, counted from 1

// The same in ((¯2↑A)[I])←9: the proxy stands for A, of which ¯2↑ has selected a part (selassi.h).
void idx_choose_or_reach_selected(slot& proxy, word origin);

} // namespace zalvor
