// x[i;j]: what stands in the brackets is a list of cells, one for each axis.
#pragma once

#include "arrays/select/index.h"
#include "core/bytecode/bc_machine.h"

namespace zalvor {

// The position, counted from 0, of the one item that x[i;j] chooses. False: an index is no single whole number, or
// there is no such item.
bool bc_position_of(const pocket* array, const bc_list_item* index, const bc_value* window, word& position);

void bc_take_lists(index_lists& lists, const bc_list_item* index, bc_value* window);    // one for each axis
bool bc_index(const bc_instruction* in, const bc_list_item* indices, bc_value* window); // false: declined

} // namespace zalvor
