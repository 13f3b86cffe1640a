// The definitions of one source know those beside them by name. All share one list of these names; in a definition a
// name gets its cell, which has the sibling as its value, when it is first asked for there (oo_make_sibling_cell).
#pragma once

#include "memory/values/heldlist.h"
#include "spaces/levels.h"

namespace zalvor {

void oo_introduce_siblings(const held_list& definitions, const std::vector<std::u16string>& names); // to each other

// Cells in the current place.
void oo_make_mentioned_sibling_cells(); // for names that stand in its code, so that they go with it everywhere
void oo_make_all_sibling_cells();       // before its names are listed

// For a definition that is no sibling. A name that has a value there, or that a sibling has, stays what it is.
void oo_make_definition_cell(std::u16string_view name, held definition);

} // namespace zalvor
