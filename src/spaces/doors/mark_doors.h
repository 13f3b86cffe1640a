// Whoever edits a function keeps the stops, traces and monitors of its lines. system/names/linemarks.cpp answers.
#pragma once

#include "memory/layouts.h"

#include <vector>

namespace zalvor {

// All marks of a function at once: for each line, from the header on, the bits stop, trace and monitor of
// code_pocket::line. Empty for what can't be marked, such as a variable or a hidden function.
std::vector<std::uint32_t> sysfn_line_marks(held function);
void sysfn_set_line_marks(symtab_entry* entry, const std::vector<std::uint32_t>& marks);

} // namespace zalvor
