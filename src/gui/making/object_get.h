// Reading properties and lists of children: ⎕WG and ⎕WN.
#pragma once

#include "gui/objects/object.h"

#include "codes/action.h"

namespace zalvor {

// These give one reference. The class must have the property.
held gui_get_property(object_number object, prop::code code, const slot& arguments = {});
held gui_recorded_value(object_number object, prop::code code); // without asking the class; empty: the record has none
held gui_wg_values(object_number object, const slot& requests); // a nested vector, with an item for each

action gui_sysfn_wg();
action gui_sysfn_wn();

} // namespace zalvor
