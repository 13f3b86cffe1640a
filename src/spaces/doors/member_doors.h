// Names in a space that are members of its object. gui/objects/ answers.
#pragma once

#include "memory/layouts.h"

#include <string>
#include <vector>

namespace zalvor {

// Where ⎕WX allows it, a name of the current space that has no value becomes the property, method or event of that
// space's object. False: it stays as it is.
bool gui_resolve_member(slot& entry);
bool gui_exposes_members(held space);                          // unless its ⎕WX is 0
inline bool gui_may_become_member(const symtab_entry* entry) { // so no shortcut may assign to it
    return entry->classified() == name_class::undefined && !(entry->type & symtab_entry::localised) &&
           gui_exposes_members(entry->owner);
}
enum class member_kind { property, method, event };
std::vector<std::u16string> gui_member_names(member_kind kind); // that could

// A name that has become a member holds a cell, or is a method. Properties with keys, which objects of .NET and of
// other programs have, are cells of a kind of their own.
inline bool gui_is_keyed_member(held value) { // brackets that follow go to its owner: see idx_index_object
    return value.is(pocket_class::cell) &&
           (value->subtype() == indirect::com_keyed || value->subtype() == indirect::net_keyed);
}
inline bool gui_is_member(const symtab_entry* entry) { // a copy of the space has no need of such a name
    const held value = entry->value;
    if (entry->classified() == name_class::method) return true;
    return value.is(pocket_class::cell) &&
           ((value->subtype() >= indirect::com_property && value->subtype() <= indirect::net_member) ||
            gui_is_keyed_member(value));
}

} // namespace zalvor
