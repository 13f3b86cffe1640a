// Keeps windows on the monitor that they are on.
#pragma once

#include "platform/windows/window.h"

namespace zalvor {

// Moves `wanted`, whose left side is at the point, into the work area. If it has to go to the left, it would cover the
// point: then it stands above the point, or without room there `below` pixels under it.
rect win_fit_rect_to_monitor(point on_screen, rect wanted, int below = 0);
rect win_whole_on_monitor(rect wanted); // moved, and smaller if need be

} // namespace zalvor
