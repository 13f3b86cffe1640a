// The session's window, as the tools around it see it.
#pragma once

#include "platform/windows/window.h"

namespace zalvor {

window_id swin_session_frame();              // none: the session has no window
window_id swin_session_window();             // its text
void swin_escape_leads_back(window_id tool); // to that text, from a tool that has no use for the key

} // namespace zalvor
