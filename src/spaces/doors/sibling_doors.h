// The definitions of one source know those beside them by name: where a script has :Class A and :Class B, code in A may
// say B. classes/siblings.cpp answers.
#pragma once

#include "memory/layouts.h"

#include <string_view>

namespace zalvor {

// Where the name has no value in the current place, this gives it a cell there, which stands for the sibling that goes
// by the name. Null: no sibling does, and nothing was allocated.
symtab_entry* oo_make_sibling_cell(std::u16string_view name);
bool oo_may_make_sibling_cell(held place); // false: the place has no siblings, whatever the name

} // namespace zalvor
