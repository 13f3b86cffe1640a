// Values that only APL code or another thread can give: properties, their single items, futures. They are fetched where
// a name is read, before a function is applied, in strands and at the end of a phrase, so primitives never meet one.
//
// Whoever lets such a cell loose in a statement sets exec.modes.deep_resolution; whoever lets it outlive the statement
// sets exec_deep_resolution. Otherwise nobody looks.
#pragma once

#include "core/exec.h"

namespace zalvor {

extern bool exec_deep_resolution;
inline bool exec_cells_abound() { return exec.modes.deep_resolution | exec_deep_resolution; }

// What the register holds is replaced by the answer of `get`, a handler that finds it in reg.right and may run APL
// code. After a transfer the executor goes on with `resume`, all other registers as they were.
action exec_fetch(slot& in_register, handler get, action resume);

enum class futures : word { wait, keep }; // keep: a future stays as it is, and nobody waits for its value

// The same if the register holds a cell: the row of its kind in the table of cells has the `get`. Anything else stays.
action exec_resolve_register(slot& in_register, action resume, futures which = futures::wait);

// Also the cells within a nested array. Others who hold the array keep the cells.
action idx_traverse_slot_value(slot& in_register, action resume, futures which = futures::wait);
action idx_resume_value_walk();

// The argument registers, as far as the function in the function register looks into them.
action exec_resolve_arguments();

// The two values that make a strand, or the array and the index in the brackets to its right.
action exec_resolve_neighbours();

// Assigns reg.right through the cell in reg.left. What the assignment passes on, as in y←x←3, must be in reg.result
// before, and is there at the end.
action exec_assign_cell();

} // namespace zalvor
