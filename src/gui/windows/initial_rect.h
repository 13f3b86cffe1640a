// Where a new object goes: what its Posn and Size leave open follows from its class, its contents and its parent.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/geometry.h"

namespace zalvor {

// In pixels of the parent. `frame` is what the object's window has round its client area: a SubForm that fills its
// parent leaves room for that.
rect gui_initial_rect(object_number object, margins frame = {});

bool gui_is_drop_down(object_number object); // a combo whose window is only its closed field, of a fixed height
int gui_combo_edit_height(object_number object);
extent gui_font_char_size(object_number object);

} // namespace zalvor
