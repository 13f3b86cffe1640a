// What a Button shows of its Picture and BtnPix, and its likeness in a cell of a Grid.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/drawing/canvas.h"

namespace zalvor {

bool ctl_button_has_picture(object_number button);
button_face ctl_button_face(object_number button); // for its window as it is now

void ctl_draw_cell_button(canvas& on, rect cell, object_number button, look_state state, std::u32string_view caption,
                          const text_style& ink);

} // namespace zalvor
