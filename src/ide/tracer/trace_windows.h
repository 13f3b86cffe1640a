// The suspended calls of the running thread, each in a window that shows its function and the line that runs next.
// With the option SingleTrace one window follows the latest call.
#pragma once

#include "codes/event.h"
#include "ide/documents/document.h"

namespace zalvor {

// For the calls down to the latest suspended one. False: nothing is suspended.
bool ed_open_trace_windows(bool takes_focus);

void ed_trace_workspace_event(ws_event event); // the windows follow the stack before each prompt

struct si_frame;
void ed_trace_show_frame_line(document& shown, int line);

} // namespace zalvor
