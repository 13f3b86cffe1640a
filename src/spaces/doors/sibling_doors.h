// The definitions of one source know those beside them by name: where a script has :Class A and :Class B, code in A may
// say B. classes/siblings.cpp answers.
#pragma once

#include "memory/layouts.h"

#include <string_view>

namespace zalvor {

// In the current place, which has no value under that name. Null: no sibling has it, and nothing was allocated.
symtab_entry* oo_make_sibling_cell(std::u16string_view name);
bool oo_may_make_sibling_cell(held place); // for some name

} // namespace zalvor
