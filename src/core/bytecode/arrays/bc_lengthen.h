// Arrays that become longer or shorter where they lie, since nobody else holds them.
#pragma once

#include "core/bytecode/bc_machine.h"

namespace zalvor {

// A variable's. False: declined, and nothing has changed.
bool bc_resize_variable(const bc_instruction* in, const bc_activation* a); // x,←y x⍪←y and x↓⍨←y
bool bc_extend(const bc_instruction* in, const bc_activation* a);          // x←x,y
bool bc_change_front(const bc_instruction* in, const bc_activation* a);    // x←y,x and x←n↓x

// Whether f in x f←y changes the length of x. Here ↓ is that of x↓⍨←y: x↓←y takes another way.
constexpr bool bc_resizes(unsigned function) {
    return function == token::comma || function == token::table || function == token::down;
}
void bc_resize(slot& array, unsigned function); // any array, with y in reg.right
// The commonest cases, in the array's own block. False: it has not been touched.
bool bc_resize_in_block(pocket* array, unsigned function, bc_value* window, bc_operand by);
// The new vector that takes the place of a short one. None: this is no such simple case, and bc_resize is for it.
bc_value bc_resize_short(held vector, unsigned function, bc_value by);

// x,y and x⍪y where nobody needs x any more, and n↓y where nobody needs y: that array is itself changed, and is the
// answer. None: nothing has changed.
bc_value bc_change_argument(const bc_instruction* in, bc_value* window);

constexpr word bc_long_enough = 100; // items: a shorter array is copied as fast, and is smaller than its headroom
inline bool bc_may_be_long(bc_value v) {
    constexpr std::int64_t fewest_words = words_in<pocket> + 1 + (bc_long_enough + 63) / 64; // of truths
    return v.is_pocket() && v->block_words() >= fewest_words;
}

} // namespace zalvor
