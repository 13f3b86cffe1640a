// Changing properties: ⎕WS. All values are parsed and checked first; then they are applied in the order of their codes.
#pragma once

#include "codes/action.h"
#include "codes/err.h"
#include "gui/objects/object.h"

namespace zalvor {

void gui_set_one_property(object_number object, prop::code code, slot& value); // which may be taken
void gui_change_bindings(object_number object, slot& list);

// The value's own check may have said what is wrong with it, or just that something is.
void gui_give_reason(apl_error& error, std::u16string_view name, const slot& value);

action gui_sysfn_ws();

} // namespace zalvor
