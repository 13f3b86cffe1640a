// Whoever edits a function keeps the stops, traces and monitors of its lines. system/names/linemarks.cpp answers.
#pragma once

#include "memory/layouts.h"

#include <vector>

namespace zalvor {

// All marks of a function at once, for each line as code_pocket::line has them. None of what takes none.
std::vector<std::uint32_t> sysfn_line_marks(held function);
void sysfn_set_line_marks(symtab_entry* entry, const std::vector<std::uint32_t>& marks);

} // namespace zalvor
