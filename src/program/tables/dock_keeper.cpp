// Docking (parts/docking/) serves windows, and knows nothing of objects. But where a window floated is kept and saved
// with an object: here the one is led to the other.
#include "gui/docking/dock_store.h"

namespace zalvor {

dock_entry* hook_dock_entry(window_id window, dock_id key, dock_entry_missing if_missing) {
    return ctl_dock_kept_entry(window, key, if_missing);
}

} // namespace zalvor
