// Definitions that stand beside each other in one source are siblings, and know each other by name: where a script has
// :Class A and :Class B, code in A may say B. All share one list of these names. When B is first asked for in A, this
// name gets a cell there, which has the class B as its value (oo_make_sibling_cell).
#pragma once

#include "memory/values/heldlist.h"
#include "spaces/levels.h"

namespace zalvor {

void oo_introduce_siblings(const held_list& definitions, const std::vector<std::u16string>& names); // to each other

// Cells in the current place.
void oo_make_mentioned_sibling_cells(); // for names that stand in its code, so that they go with it everywhere
void oo_make_all_sibling_cells();       // before its names are listed

// Such a cell for a definition that is no sibling, such as one inside the current place or around it. A name that has a
// value there, or that a sibling has, stays what it is.
void oo_make_definition_cell(std::u16string_view name, held definition);

} // namespace zalvor
