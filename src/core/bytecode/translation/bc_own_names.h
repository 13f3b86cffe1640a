// Hardly any function looks for the local names of its callers. So a routine without a frame binds none of its own that
// nobody is known to look for: it keeps their values in cells, and they become names only if the executor hands over.
// With a frame they move to the cells when a loop has begun. A translation that looks for more names than those before
// it has the programs that hide them made again, be it itself (`bc_set_program`).
//
// An example: in {t←⍵+1 ⋄ t×g t} t is only a cell, unless some function looks for a t that isn't its own.
#pragma once

#include "core/bytecode/bc_program.h"

namespace zalvor {

// For the routine whose instructions are the program's last, if it is such a one.
void bc_keep_names_in_cells(bc_program& program, bc_routine& routine);

// Then: the names that it may look for among those of its callers.
void bc_note_sought_names(bc_program& program, const bc_routine& routine);

} // namespace zalvor
