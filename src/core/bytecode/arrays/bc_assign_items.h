// Assignment to some of a variable's items. False: declined.
#pragma once

#include "core/bytecode/bc_machine.h"

namespace zalvor {

bool bc_store_item(const bc_instruction* in, const bc_activation* a);     // x[i]←v and x[i]f←v
bool bc_store_selected(const bc_instruction* in, const bc_activation* a); // (i⌷x)←v and (i⊃x)←v, likewise

} // namespace zalvor
