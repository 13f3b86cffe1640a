// The menu of a dockable window, and the list of a site's windows in a menu of its own.
#pragma once

#include "platform/windows/menu.h"

namespace zalvor {

bool ctl_dock_show_menu(window_id window, point on_screen); // it returns at once; false: it has none

// For a window's own menu: the items about docking, and what they do. False: that was none of them.
void ctl_dock_add_menu_items(window_id window, menu_items& to);
bool ctl_dock_command(window_id window, int id);

void ctl_dock_window_menu(window_id site, menu_items& in); // at its end, in place of an earlier list
bool ctl_dock_site_command(int id);

} // namespace zalvor
