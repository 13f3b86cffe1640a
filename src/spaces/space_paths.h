// Dotted names as text: made plain, made whole, made short.
#pragma once

#include "memory/layouts.h"

#include <string>

namespace zalvor {

std::u16string ns_normalise_path(std::u16string_view path); // #.a.##.b is #.b
std::u16string ns_qualified_name_of(symtab_entry* entry);   // from the root, or from ⎕SE
bool ns_make_name_relative(std::u16string& name);           // false: it doesn't lie within the current space

} // namespace zalvor
