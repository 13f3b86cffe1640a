// The language bar: a button for each symbol of APL, above or below the session's text. A click types the symbol
// wherever the focus is, a mouse that rests shows what it means, and dragging puts the buttons into another order.
#pragma once

#include "platform/windows/window.h"

namespace zalvor {

window_id sess_langbar_create(window_id frame);

// Cuts the bar's strip off the room between the frame's other bars, and puts the bar there. None while it is hidden.
void sess_langbar_place(window_id bar, rect& room);

bool sess_langbar_is_shown();
void sess_langbar_toggle(); // from now on, and in the next session

// clang-format off
namespace langbar_msg { // to the frame
struct size_changed {}; // it wants to be placed anew
} // namespace langbar_msg
// clang-format on

} // namespace zalvor
