// What docking remembers is kept by objects: an object's own, and that of the windows in it that are no objects. It is
// saved with the object.
#pragma once

#include "gui/objects/object.h"
#include "parts/docking/dock_memory.h"

namespace zalvor {

// The key is the id of a window or a site, or the owner's own number.
dock_entry* win_dock_entry(object_number owner, dock_id key); // null: there is none
dock_entry& win_dock_entry_make(object_number owner, dock_id key);
void win_dock_clear(object_number owner);

dock_entry* ctl_dock_kept_entry(window_id window, dock_id key, dock_entry_missing if_missing); // see hook_dock_entry

void win_dock_save_object_layout(object_number object);    // before it is saved or copied
void win_dock_restore_object_layout(object_number object); // parents first, when all objects have come back

} // namespace zalvor
