// What follows the focus among docked windows: the look of their captions, the menu bar of the window that they are in,
// and the keys that lead from one to the next.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

void ctl_dock_watch_focus();                         // from now on, and those keys
window_id ctl_dock_menu_lender(window_id top_level); // the docked window whose bar it shows; none: its own

} // namespace zalvor
