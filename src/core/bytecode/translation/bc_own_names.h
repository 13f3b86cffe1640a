// Most small functions call nobody who could see their local names. Without a frame such a routine binds none of them:
// it keeps their values in cells of its own, and they become names only if the executor hands over. With a frame their
// values move to the cells when a loop has begun.
#pragma once

#include "core/bytecode/bc_program.h"

namespace zalvor {

// For the routine whose instructions are the program's last, if it is such a one.
void bc_keep_names_in_cells(bc_program& program, bc_routine& routine);

// Then: the names that it may look for among those of its callers.
void bc_note_sought_names(bc_program& program, const bc_routine& routine);

} // namespace zalvor
