// What a name stands for, in a small window beside the mouse while that rests over the name in a text. It stays as long
// as the mouse stays there or in the window, and goes at any key or click elsewhere.
#pragma once

#include "platform/windows/window.h"

namespace zalvor {

constexpr int value_tip_timer = 4; // of a pane; it calls sess_vtip_timer

void sess_vtip_arm(window_id pane); // the mouse has moved there
void sess_vtip_timer(window_id pane);
void sess_vtip_dismiss();

} // namespace zalvor
