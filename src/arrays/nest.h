// Between an array and its items: mix, split, first, enclose with axes, nest. The prim_ routines take the argument
// from reg.right, and leave the answer in reg.result.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

namespace zalvor {

void prim_enclose_trailing(unsigned axes); // an array of cells that have the last axes of the right argument
void prim_mix();                           // of the right argument; the axis register may say where the items' axes go
void prim_first();
void prim_item_lengths(word of_scalars); // the first length of each item: ≢¨x with 1 for scalars, ⊃∘⍴¨x with 0

// Items that are all simple scalars or namespaces: nothing is nested in them.
bool idx_items_all_simple(const pocket* array);

action prim_enclose_axis();
action prim_split();
action prim_nest();
action prim_mix_or_first(); // ↑ and ⊃: ⎕ML tells which is which
action prim_first_or_mix();

} // namespace zalvor
