// What the tools call objects, and the members that these have by nature.
#pragma once

#include "memory/layouts.h"

#include <string>

namespace zalvor {

// "External Property", "Form: Orders"; nothing for names that are the user's own. May allocate.
std::u16string net_member_kind_text(const symtab_entry* entry);

} // namespace zalvor
