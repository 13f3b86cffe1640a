// Arrays that become longer or shorter where they lie, since nobody else holds them.
#pragma once

#include "core/bytecode/bc_machine.h"

namespace zalvor {

// A variable's. False: declined, and nothing has changed.
bool bc_resize_variable(const bc_instruction* in, const bc_activation* a); // x,←y x⍪←y and x↓⍨←y
bool bc_extend(const bc_instruction* in, const bc_activation* a);          // x←x,y
bool bc_change_front(const bc_instruction* in, const bc_activation* a);    // x←y,x and x←n↓x

// Of x f←y. Here ↓ stands for ↓⍨: nobody else gets this far.
constexpr bool bc_resizes(unsigned function) {
    return function == token::comma || function == token::table || function == token::down;
}
void bc_resize(slot& array, unsigned function); // by reg.right
// The commonest cases, in the array's own block. False: it has not been touched.
bool bc_resize_in_block(pocket* array, unsigned function, bc_value* window, bc_operand by);
// What takes the place of a short vector; none: it takes more.
bc_value bc_resize_short(held vector, unsigned function, bc_value by);

// An argument that is needed no more: x,y and x⍪y in x itself, and n↓y in y, as if these were assigned to. None:
// nothing has changed.
bc_value bc_change_argument(const bc_instruction* in, bc_value* window);

constexpr word bc_long_enough = 100; // items: to change faster than it would be copied, and for some headroom
inline bool bc_may_be_long(bc_value v) {
    constexpr std::int64_t fewest_words = words_in<pocket> + 1 + (bc_long_enough + 63) / 64; // of truths
    return v.is_pocket() && v->block_words() >= fewest_words;
}

} // namespace zalvor
