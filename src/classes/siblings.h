// The definitions of one source know those beside them by name. All share one list of these names; a name becomes a
// cell of the definition when it is first asked for there (oo_know_sibling).
#pragma once

#include "memory/values/heldlist.h"
#include "spaces/levels.h"

namespace zalvor {

// Each definition of the list, whose name is given, gets to know the others.
void oo_introduce_siblings(const held_list& definitions, const std::vector<std::u16string>& names);
bool oo_has_sibling(std::u16string_view name); // in the current place, where it may have no cell yet
void oo_know_mentioned_siblings();             // whose names stand in its code, so that they go with it everywhere
void oo_know_siblings();                       // all of those of the current place: they are going to be listed

// The current place knows that space by the name from now on, unless the name has a value there, or a sibling has it.
void oo_make_known(std::u16string_view name, held space);

} // namespace zalvor
