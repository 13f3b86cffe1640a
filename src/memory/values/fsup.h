// Indirect cells: values that live elsewhere (properties, component references, futures) and are fetched when needed.
#pragma once

#include "memory/regs.h"

namespace zalvor {

pocket* exec_new_cell(std::int64_t words, unsigned subtype);
void exec_resolve_cell(slot& s, word first, word second); // leaves anything but a cell alone

} // namespace zalvor
