// :Include: the functions of a plain namespace are members of a class too, and follow what becomes of them there.
#pragma once

#include "spaces/levels.h"

namespace zalvor {

// Into the class whose level is in force. Answers the names that lose their value by it.
std::vector<std::u16string> oo_fix_include_space(const slot& source);
void oo_fix_include_by_name(std::u16string_view name); // when the class is first used
void oo_resolve_late_includes(const slot& of_class);

// The classes that include the namespace get its functions as they are now, and join the list.
void oo_renew_includes(const slot& source, held_list& changed_classes);
void oo_fix_update_instances_of(const slot& source);       // the instances of the classes that include it get them, too
inline void oo_note_functions_changed(const slot& space) { // assigned, erased or copied into it
    if (ns_deref_space(space.value)->flags & space_flag::included) oo_fix_update_instances_of(space);
}

} // namespace zalvor
