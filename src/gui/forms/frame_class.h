// What Form and SubForm share: a frame, State, closing, and being moved and sized by the user.
#pragma once

#include "gui/common/window_class.h"

namespace zalvor {

extern const class_routines frame_routines;

// `own` is the procedure of the frame's class. It gives the messages that it doesn't serve to swin_form_wndproc.
void win_create_form(object_number frame, object_procedure own);
reply swin_form_wndproc(object_number frame, message& m);

void gui_set_state(object_number frame, window_state to); // raises no StateChange
void gui_ask_state(object_number frame, window_state to); // as when the user does it: raises StateChange
void gui_ask_close(object_number frame);                  // likewise: raises Close

} // namespace zalvor
