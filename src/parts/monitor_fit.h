// Keeps windows on the monitor that they are on.
#pragma once

#include "platform/windows/window.h"

namespace zalvor {

// Moved into the work area. Where that would cover the point, it goes above it, or else `below` pixels under it.
rect win_fit_rect_to_monitor(point on_screen, rect wanted, int below = 0);
rect win_whole_on_monitor(rect wanted); // moved, and smaller if need be

} // namespace zalvor
