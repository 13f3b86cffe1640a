// The user drags a dockable window. An outline shows where it would go: into the site under the pointer, unless Ctrl is
// held, or else onto the desktop. Esc cancels. There is one drag at a time, and all else goes on meanwhile.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

enum class grasped_by : bool { caption, client }; // the latter's click is the window's own, unless it becomes a drag

// At a press of the left button. The drag runs once the mouse has moved far enough. False: it can't be dragged.
bool ctl_dock_begin_drag(window_id window, point on_screen, grasped_by part);

bool ctl_dock_drag_takes_key(const msg::key_down& press); // while one runs, it takes all

} // namespace zalvor
