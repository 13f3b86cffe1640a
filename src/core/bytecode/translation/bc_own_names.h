// A function may use the local names of its callers, but hardly any does. So a routine without a frame keeps the values
// of its local names in cells, not in the symbol table; they become names only if the executor hands over. Names that
// some translated function is known to look for among those of its callers stay in the symbol table.
//
// An example: in {t←⍵+1 ⋄ t×g t} t is only a cell, unless some function looks for a t that isn't its own. If such a
// function is translated later, `bc_set_program` has this one translated again.
//
// A defined function that has a frame begins with names, and moves them to cells once it has looped for a while.
#pragma once

#include "core/bytecode/bc_program.h"

namespace zalvor {

// Chooses the local names that the routine keeps in cells, and changes its instructions accordingly. They must be the
// program's last. A routine in which somebody may look for any name, as ⎕NC does, keeps none in cells.
void bc_keep_names_in_cells(bc_program& program, bc_routine& routine);

// Afterwards: notes the names that the routine may look for among those of its callers.
void bc_note_sought_names(bc_program& program, const bc_routine& routine);

} // namespace zalvor
