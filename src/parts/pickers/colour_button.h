// A button that shows a colour, and drops a palette down to pick another. It is a plain window and needs no object. Its
// parent is sent `dropping_down` before the palette opens, and `colour_picked` when the user has chosen. The button
// then shows the new colour by itself, unless the parent answers that message.
#pragma once

#include "parts/pickers/colour_palette.h"
#include "platform/windows/drawing/canvas.h"

namespace zalvor {

struct colour_button { // its window's os_data; whoever changes it calls os_invalidate
    colour current = colours::black;
    colour_palette palette = {};
    bool has_arrow = true;
};

reply ctl_colour_button_proc(message& m); // any plain window with this procedure is one
void ctl_colour_button_set_colour(window_id window, colour shown);
void ctl_colour_button_pick(window_id window); // opens the palette, and returns at once

void ctl_colour_button_draw(canvas& on, rect place, colour shown, look_state state, bool has_arrow);

} // namespace zalvor
