// A call holds ⍵ and ⍺ until it ends, so whatever is joined to them is joined to a copy. Where nothing is left of a
// direct function but to hand on what x,y gives, x may change where it lies. Then nobody can miss it: not in the prompt
// after an error, nor in an error guard, nor in what ⍎ executes.
#pragma once

#include "core/bytecode/bc_program.h"

#include <span>

namespace zalvor {

void bc_note_last_uses(std::span<bc_instruction> body);

} // namespace zalvor
