// What windows do while the interpreter computes, or waits for something that no window has to do with. Nothing may
// touch the workspace then, so nobody is served: windows only show again what the desktop has uncovered, and what the
// user types and clicks waits, but for what stops the interpreter (desktop/stopping_parts.h). Those whose procedures
// need no workspace are painted and scrolled, too.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

void os_live_meanwhile(window_id window); // its procedures need no workspace
void os_show_meanwhile();                 // for whoever computes in the windows' thread: as often as you like

} // namespace zalvor
