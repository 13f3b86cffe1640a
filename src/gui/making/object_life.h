// The end of GUI objects, and the Root, which lasts as long as its workspace.
#pragma once

#include "gui/objects/object.h"

namespace zalvor {

// Children first. Each does nothing for a dead object, and leaves the Root itself alone.
void gui_destroy_object_tree(object_number object); // the namespaces stay, as plain ones
void pock_expunge_object(object_number object);     // and its name is erased
void pock_close_object(object_number object);       // the one or the other, as KeepOnClose says

void gui_free_lost_objects(); // those of the Root that no program can reach, though their own values refer to them
void gui_keep_with_parent(object_number child); // no name holds it: it lasts until it or its parent is destroyed

bool gui_is_in_session(object_number object); // its namespace is in ⎕SE
void gui_teardown_objects(); // all, as the workspace goes. But the windows of ⎕SE stay if another workspace comes

} // namespace zalvor
