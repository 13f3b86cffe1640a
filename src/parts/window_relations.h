// How a window stands to another, and to the monitor that it is on.
#pragma once

#include "platform/windows/window.h"

namespace zalvor {

enum class window_relation { none, parent, child, ancestor, descendant, sibling, same };
window_relation win_window_relation(window_id a, window_id b); // what a is to b; top-level windows are siblings

// Moved into the work area. Where that would cover the point, it goes above it, or else `below` pixels under it.
rect win_fit_rect_to_monitor(point on_screen, rect wanted, int below = 0);
rect win_whole_on_monitor(rect wanted); // moved, and smaller if need be
void win_fit_window_to_monitor(window_id top_level, rect wanted);
void win_keep_window_on_monitor(window_id top_level);

} // namespace zalvor
