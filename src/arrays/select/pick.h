// Single items by their coordinates, also deep inside nested arrays.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

namespace zalvor {

action idx_pick(); // I⊃A

// A[I] with a nested I: one item of A for each item of I, which holds its coordinates or a path to it. The array in the
// left-argument register, I in the right one. `origin` is what the coordinates count from.
void idx_choose_or_reach(word origin);
// Where those items lie: their positions in A or, if I holds paths, the positions along each path. Positions count from
// 1, in ravel order.
void idx_choose_or_reach_places(word origin);

// The same in ((¯2↑A)[I])←9: the proxy stands for A, of which ¯2↑ has selected a part (selassi.h).
void idx_choose_or_reach_selected(slot& proxy, word origin);

} // namespace zalvor
