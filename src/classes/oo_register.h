// What follows when a function takes its name, from a script or from ⎕FX: its attributes take effect.
#pragma once

#include "spaces/levels.h"

namespace zalvor {

// A further bit beside those of member_flag: the function has its attributes from outside, as by SetMethodInfo of a
// NetType, and not from statements in its text. When it is defined anew it keeps them, unless the new text has some.
constexpr word declared_from_outside = word(1) << 32;

// In the current table. `replaced` is what the name stood for until now, if anything.
void oo_fix_register_function(const slot& name, const slot& replaced);

// After functions have been copied into the current table: from now on those with :Implements Trigger are called when
// their variables there are assigned to.
void oo_renew_triggers();

// The property of that name in the current table, which is made with the flags unless it is there.
symtab_entry* oo_fix_property_cell(std::u16string_view name, word flags);

// The function gets the property from now on, or sets it, checks it and so on, as its attributes say.
void oo_fix_attach_accessor(std::u16string_view property_name, const slot& function);

} // namespace zalvor
