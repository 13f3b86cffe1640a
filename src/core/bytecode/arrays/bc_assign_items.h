// Assignment to some of a variable's items. False: declined, and the token executor does it. An instruction with its
// `flag` set picks the item, as (i⊃x)←v does. Its `target` is then one of bc_end: `first` for (⊃x)←v, `last` for
// (⊃⌽x)←v, `in_brackets` for (i⊃x)[j]←v.
#pragma once

#include "core/bytecode/bc_machine.h"

namespace zalvor {

bool bc_store_item(const bc_instruction* in, const bc_activation* a);     // x[i]←v and x[i]f←v
bool bc_store_selected(const bc_instruction* in, const bc_activation* a); // (i⌷x)←v and (i⊃x)←v, likewise

// x[i]f←v, x↓⍨←v and (i⊃x)↓⍨←v: after an error nothing has changed. So the token executor runs the same again, and
// knows where to show the error. Errors of x[i],←v are shown without that.
inline bool bc_begins_again(const bc_instruction* in, const bc_activation* a) {
    if (in->op == bc_op::store_selected || in->op == bc_op::resize) return in->function == token::down;
    return in->op == bc_op::store_item && in->function != 0 && in->function != token::comma && !a->routine->stored;
}

} // namespace zalvor
