// f@g in steps, between which f and g are called: in (-@2 4)x the places 2 and 4 are looked for, their items taken out
// for -, and what it gives put in their place.
#pragma once

#include "memory/regs.h"

namespace zalvor {

struct at_places {
    temp_entry array;   // where nobody else holds it, it is changed in place
    temp_entry indices; // of the items that are replaced
    temp_entry mask;    // when there is one, the array is ravelled; its shape stays here
    word origin = 0;
};

void op_at_check_indices(held indices);
void op_at_find(at_places& p);                 // the indices, from the mask, which is what g has answered
void op_at_select(const at_places& p);         // the old items, in the right-argument register
void op_at_replace(at_places& p, slot& items); // the whole, in the result register

// For the bytecode executor, which runs f@g without a frame until a call of f or g needs one below its own. Pushes the
// frame of the f@g in the function register. What this frame gets next is the answer of f, or if `p` has no indices
// yet, that of g.
void op_at_go_on(at_places& p);

} // namespace zalvor
