// The tools that look at running code: the stack, the threads and the token pool. They follow the thread that is being
// debugged, and cost nothing while they are closed.
#pragma once

#include "codes/event.h"

namespace zalvor {

struct document;

void dbg_start();                            // with the session's frame
void dbg_tab_chosen(const document& traced); // the session shows its thread
inline int dbg_traced_in_view = 0;           // the document of the traced call whose tab shows
void dbg_refresh();
void dbg_workspace_event(ws_event event); // they are refreshed before each prompt

} // namespace zalvor
