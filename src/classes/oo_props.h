// Properties at run time. A property is a cell whose accessors run in a detour when it is read or assigned. Parts of it
// are element cells: a primitive gets a numbered property as an array of them, so that only the items in use are
// fetched. None of those outlives its phrase.
#pragma once

#include "codes/action.h"
#include "spaces/levels.h"

namespace zalvor {

// Rows of program/tables/cell_table.cpp: the first two read and assign a property, the others a part of one. The
// registers are those of every `cell_kind` (memory/values/fsup.h).
action oo_property_get_value();
action oo_property_assign();
held oo_staged_value(slot& cell);
action oo_property_get_start();
action oo_property_element_set_start();

action oo_property_resume(); // an accessor has ended, and one of our frames is on top

inline word oo_property_kind(held value) { // 0: it is no property
    const property_cell* const property = oo_cell<property_cell>(value);
    return property ? property->flags & (member_flag::keyed | member_flag::numbered | member_flag::simple) : 0;
}
inline bool oo_is_keyed_property(held value) { return oo_property_kind(value) & member_flag::keyed; }
inline bool oo_is_numbered_property(held value) { return oo_property_kind(value) & member_flag::numbered; }
inline bool oo_takes_brackets(held value) { return oo_is_keyed_property(value) || oo_is_numbered_property(value); }
property_cell* oo_find_default_property(held value); // null unless it is an instance or class that has one

// The property that brackets apply to when they follow this value or target; null: they are ordinary ones.
property_cell* oo_indexed_property(held subject, bool is_target);

void oo_property_for_check(held targets); // NONCE ERROR: a property is no control variable

// Fetches the property in a register, as exec_fetch does. A numbered one becomes an array of element cells: its items
// are fetched when they are used.
action oo_fetch_with_cells(slot& property, action resume);
// For (2↑property)←v: fetches the one in reg.result likewise, and puts a name there that has the value. What is
// selected from this name can be assigned, and goes into the property.
action oo_stage_property(action resume);

held oo_under_a_name(slot& cell); // a new name that has the cell as its value, and stands in no table: a target for ←

// For ⎕BASE: an instance's property with the accessors of the class that has defined it. Null: it has these, since no
// derived class overrides them.
held oo_without_overrides(const symtab_entry* property);

// What brackets select from a keyed or numbered property: a cell, under a name if it is a target. An elided list is
// empty.
held oo_bracket_access(const slot& property, held_list& keys, bool is_target);

} // namespace zalvor
