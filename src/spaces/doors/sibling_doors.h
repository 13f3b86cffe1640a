// The definitions of one source know those beside them by name. classes/siblings.cpp answers.
#pragma once

#include "memory/layouts.h"

#include <string_view>

namespace zalvor {

bool oo_may_know_sibling(held place);
// In the current place, which has no value under that name. Null: there is none, and nothing was allocated.
symtab_entry* oo_know_sibling(std::u16string_view name);

} // namespace zalvor
