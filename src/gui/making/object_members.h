// Properties, events and methods as names in their object's namespace: F.Caption, F.onClose, F.Detach. A name gets its
// cell or function when it is first used, and loses it with the object.
#pragma once

#include "codes/action.h"
#include "gui/classes/class_lists.h"
#include "gui/objects/object.h"

namespace zalvor {

void net_expunge_object_members(const slot& space);

// For completion: the members of the current space's object, if they are names there. All of them, whatever the prefix.
name_list gui_member_names(std::u16string_view prefix);

held gui_make_event_cell(gui_event::number event); // of the current space's object; one reference

// For the tables of cells and of external functions.
held gui_member_get_property(slot& cell);
action gui_member_set_property();
held gui_member_get_event(slot& cell);
action gui_member_set_event();
action gui_member_call_method();

// Where the members of objects are names: the session's menus show these and change one at a time. `session`: ⎕SE's own
// in ⎕SE; `root`: the Root's in #; `gui`: what ⎕WX says in #, which new objects take over.
namespace expose_flag {
enum : unsigned { session = 1, root = 2, gui = 4 };
}
unsigned gui_expose_state();
void gui_toggle_expose(unsigned flag);

action ibeam_expose_root(); // whether the Root's members are names in #; answers what held before

} // namespace zalvor
