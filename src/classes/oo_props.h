// Properties at run time. A property is a cell whose accessors run in a detour when it is read or assigned. Parts of it
// are element cells: a numbered property's value is an array of them, so that only the items in use are fetched.
#pragma once

#include "codes/action.h"
#include "spaces/levels.h"

namespace zalvor {

// Rows of the table of cells.
action oo_property_get_value();
action oo_property_assign();
held oo_staged_value(slot& cell);
action oo_property_get_start();
action oo_property_element_set_start();

action oo_property_resume(); // an accessor has ended, and one of our frames is on top

inline bool oo_is_keyed_property(held value) {
    const property_cell* const property = oo_cell<property_cell>(value);
    return property && property->flags & member_flag::keyed;
}
property_cell* oo_find_default_property(held value); // null unless it is an instance or class that has one

// The property that brackets apply to when they follow this value or target; null: they are ordinary ones.
property_cell* oo_indexed_property(held subject, bool is_target);

void oo_property_for_check(held targets); // NONCE ERROR: a property is no control variable

// The property in reg.result is fetched, and a name takes its place from which selections can be assigned.
action oo_stage_property(action resume);

// What the keys select from a keyed property: a cell, under a name if it is a target. An elided key is empty.
held oo_keyed_access(const slot& property, held_list& keys, bool is_target);

} // namespace zalvor
