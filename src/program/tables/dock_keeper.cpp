// What docking remembers is kept by GUI objects, and saved with them. But parts/docking/ knows only windows, so it asks
// here.
#include "gui/docking/dock_store.h"

namespace zalvor {

dock_entry* hook_dock_entry(window_id window, dock_id key, dock_entry_missing if_missing) {
    return ctl_dock_kept_entry(window, key, if_missing);
}

} // namespace zalvor
