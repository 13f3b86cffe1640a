// Changing properties: ⎕WS. All values are parsed and checked first; then they are applied in the order of their codes.
#pragma once

#include "codes/action.h"
#include "codes/err.h"
#include "gui/objects/object.h"

namespace zalvor {

void gui_set_one_property(object_number object, prop::code code, slot& value); // may empty the slot
void gui_change_bindings(object_number object, slot& list);                    // replaces them all, and takes the list

// A DOMAIN, LENGTH or RANK ERROR without a message gets one, with the property's name and the value.
void gui_give_reason(apl_error& error, std::u16string_view name, const slot& value);

action gui_sysfn_ws();

} // namespace zalvor
