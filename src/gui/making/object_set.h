// Changing properties: ⎕WS. All values are parsed and checked first; then they are applied in the order of their codes.
#pragma once

#include "gui/objects/object.h"

#include "codes/action.h"

namespace zalvor {

void gui_set_one_property(object_number object, prop::code code, slot& value); // which may be taken
void gui_change_bindings(object_number object, slot& list);

action gui_sysfn_ws();

} // namespace zalvor
