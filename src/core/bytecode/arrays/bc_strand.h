// Values beside each other become a vector.
#pragma once

#include "core/bytecode/bc_machine.h"

namespace zalvor {

bc_value bc_make_strand(const bc_list_item* items, bc_value* window);
[[noreturn]] void bc_no_value(bc_cell cell); // what stands for it is asked for: VALUE ERROR

} // namespace zalvor
