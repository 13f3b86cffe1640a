/*
 * Draws a dark line and a light one next to it, in system colours.
 */
#include "parts/etched_line.h"

#include "platform/windows/look.h"

namespace zalvor {

void gfx_draw_etched_line(canvas& on, point from, point to) {
    // An upright line gives {1, 0}, a level one {0, 1}.
    const point beside{from.x == to.x, from.y == to.y};
    on.line(from, to, {os_system_colour(system_colour::button_shadow)});
    on.line(from + beside, to + beside, {os_system_colour(system_colour::button_highlight)});
}

} // namespace zalvor
