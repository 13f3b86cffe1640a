// A search in a list of arrays goes through all of it. Where a function looks for something in a list and adds it if it
// isn't there, the list is worth a table that grows with it: its own list in a loop, or one that its calls share.
#pragma once

#include "core/bytecode/bc_program.h"

#include <span>

namespace zalvor {

void bc_note_growing_lists(std::span<bc_instruction> body);

} // namespace zalvor
