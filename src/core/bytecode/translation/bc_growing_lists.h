// A search in a list of arrays goes through all of it. Where a loop looks for something in a local list and adds it if
// it isn't there, the list is worth a table that grows with it.
#pragma once

#include "core/bytecode/bc_program.h"

#include <span>

namespace zalvor {

void bc_note_growing_lists(std::span<bc_instruction> body); // whose local names have their cells

} // namespace zalvor
