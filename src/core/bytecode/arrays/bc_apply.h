// Primitives and derived functions as the token executor has them: the arguments go from the cells into the registers,
// the answer comes back. The quicker ways are in bc_scalar and bc_primitives, and end here when they don't lead on.
//
// False: declined, and nothing has changed.
#pragma once

#include "core/bytecode/bc_machine.h"
#include "memory/heap/mapped.h"

namespace zalvor {

inline bool bc_take_answer(const bc_instruction* in, bc_value* window, bc_value answer) {
    bc_done_with(window, in->x);
    bc_done_with(window, in->y);
    window[in->to] = answer;
    map_meet_lost_page();
    return true;
}

bool bc_apply_handler(const bc_instruction* in, bc_value* window);             // that of the primitive
bool bc_apply_pure(const bc_instruction* in, bc_value* window, held function); // see bc_is_pure; takes the reference
bool bc_modify(const bc_instruction* in, const bc_activation* a);              // x f←y

} // namespace zalvor
