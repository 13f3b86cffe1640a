// Where the shapes of an object with a window are drawn, and for how long.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/drawing/canvas.h"

namespace zalvor {

// We can't draw on a stock control. Its shapes lie on a pane of glass above it, which the mouse does not notice.
bool gfx_draws_on_glass(object_number parent);
window_id gfx_surface_of(object_number parent); // that pane, or its own window, or none

// From now on an interrupt cuts short what takes long. It stays pending.
void gfx_heed_interrupts(canvas& on);

// The picture of a window gives way to interrupts, to the prompt and to the next key. It is painted again when nothing
// else is to be done, unless the user interrupts just that.
void gfx_make_way(canvas& on, window_id painted);

} // namespace zalvor
