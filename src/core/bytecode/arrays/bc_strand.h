// Values beside each other, as in x y 3, become a vector where the bytecode executor runs them. The window holds the
// cells of the running call: local names and results so far.
#pragma once

#include "core/bytecode/bc_machine.h"

namespace zalvor {

bc_value bc_make_strand(const bc_list_item* items, bc_value* window);
[[noreturn]] void bc_no_value(bc_cell cell); // the cell is empty, and its value is needed: VALUE ERROR

} // namespace zalvor
