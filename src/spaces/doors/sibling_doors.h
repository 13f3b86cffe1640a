// The definitions of one source know those beside them by name: where a script has :Class A and :Class B, code in A may
// say B. classes/siblings.cpp answers.
#pragma once

#include "memory/layouts.h"

#include <string_view>

namespace zalvor {

// Gives the name a cell in the current place, where it has no value yet. The cell stands for the sibling of that name.
// Null: there is no such sibling, and nothing was allocated.
symtab_entry* oo_make_sibling_cell(std::u16string_view name);
bool oo_may_make_sibling_cell(held place); // false: the place has no siblings, whatever the name

} // namespace zalvor
