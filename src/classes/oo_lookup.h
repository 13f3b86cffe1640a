// What a name means among the members of a class or an instance, and how fields are read and assigned.
#pragma once

#include "codes/action.h"
#include "spaces/levels.h"

namespace zalvor {

struct member_use {
    symtab_entry* entry = nullptr; // null: there is no such member
    held function, place;          // of a function or an operator: what runs, and where
};
enum class member_purpose { value, target };
// In the current space, whose own table lacks the name. Signals when the member may not be used so. The name may lie in
// the heap; nothing is allocated.
member_use oo_lookup_member(std::u16string_view name, member_purpose purpose, member_search where);

// Bases and included namespaces that were only names when the class was fixed. DOMAIN ERROR when one is still unknown.
void oo_complete_class(const slot& of_class);
inline void oo_complete_current_class() {
    if (ns_current_space()->flags & space_flag::is_class) oo_complete_class(temp_entry{pock_share(reg.current_space)});
}

action oo_sysfn_base(); // ⎕BASE

held oo_field_value(slot& cell);
void oo_check_field_assignment(const field_cell* field);
field_cell* oo_unwatched_field(held name); // whose array may be changed where it lies; null: the name has none such
void oo_assign_field();                    // its name is in reg.left, the value in reg.right

// The field under a name of the current table; a value that the name had is the field's when `keep_value`.
symtab_entry* oo_fix_member_cell(std::u16string_view name, word flags, bool keep_value = false);
void oo_mark_access(symtab_entry* entry, word flags);

} // namespace zalvor
