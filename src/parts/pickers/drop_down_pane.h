// A small window that drops down from a control, such as a calendar or a palette. The control keeps the focus, but the
// pane gets its keys, and the mouse wherever that is. Nobody waits for it: it is closed by destroying it, which
// Escape, a click elsewhere, the loss of the focus and a move of the form do too.
#pragma once

#include "platform/windows/drawing/font.h"
#include "platform/windows/message.h"

namespace zalvor {

// Below the control or, where there is no room, above it, and flush with its start or end as `across` says. `inside` is
// the size without the frame. The font is the control's. None: the control cannot take the focus.
window_id ctl_open_drop_down(window_id control, extent inside, alignment across, procedure own);
window_id ctl_drop_down_of(window_id control); // none: it is closed

// Gives the open pane a key of its control, which may have been pressed before it opened. False: no pane is open, or
// the key is Tab.
bool ctl_drop_down_takes_key(window_id control, msg::key_down press);
bool ctl_is_drop_down_key(const msg::key_down& press); // one that opens a pane

} // namespace zalvor
