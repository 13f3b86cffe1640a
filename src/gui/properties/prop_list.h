// Property lists as ⎕WC and ⎕WS take them, and what remains to be settled before a new object can be made.
#pragma once

#include "gui/objects/object.h"
#include "gui/properties/values/gui_desc.h"

namespace zalvor {

// What ⎕WC gave for an OCXControl's own members, pairs of a name and a value, until the control exists.
// The two codes before this one are taken: see export_lists.cpp and ole_client_class.cpp.
constexpr auto member_values = prop::code(kept::first_private + 2);

// Items are (name value...), or values in the order of the class's properties, from Type on. An error tells the
// position of its item.
void gui_apply_prop_list(gui_desc& desc, slot& list);

// Checks the owner and the combinations, and gives the defaults that depend on other properties.
void gui_complete_desc(gui_desc& desc);

bool gui_may_own(std::int32_t parent, gui_class child);
void gui_check_owner(std::int32_t parent, gui_class child); // DOMAIN ERROR, after a line of status

} // namespace zalvor
