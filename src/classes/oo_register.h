// What follows when a function takes its name, from a script or from ⎕FX: its attributes take effect.
#pragma once

#include "spaces/levels.h"

namespace zalvor {

// Beside member_flag: a method of a NetType has said it, and no statement of the function's own. It stays with the next
// definition, unless that says something itself.
constexpr word declared_from_outside = word(1) << 32;

// In the current table. `replaced` is what the name stood for until now, if anything.
void oo_fix_register_function(const slot& name, const slot& replaced);

// Functions of the current table have come as copies: those that say so hear of assignments there.
void oo_renew_triggers();

// The property of that name in the current table, which is made with the flags unless it is there.
symtab_entry* oo_fix_property_cell(std::u16string_view name, word flags);
void oo_fix_attach_accessor(std::u16string_view property_name, const slot& function); // in the role that it says

} // namespace zalvor
