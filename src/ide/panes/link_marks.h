// Web, mail and file addresses in any text: the one under the mouse is underlined, and Ctrl with a click opens it.
#pragma once

#include "platform/windows/controls/controls.h"

namespace zalvor {

void swin_track_link(window_id pane, point at, shift_state shift); // the mouse is there
void swin_leave_link(window_id pane);                              // or has gone

text_range swin_marked_link(window_id pane, int line); // empty: none is marked there
const std::u32string& swin_link_text();                // the one that was under the mouse last; empty: none
bool swin_open_link();                                 // that one. False: there is none, or nothing opens it

} // namespace zalvor
