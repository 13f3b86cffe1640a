// The tools that look at running code: the stack, the threads and the token pool. They follow the thread that is being
// debugged, and cost nothing while they are closed.
#pragma once

namespace zalvor {

struct apl_thread;
struct document;

void dbg_start();                            // with the session's frame
const apl_thread& dbg_selected_thread();     // whose traced call shows, or else the one that the session shows
void dbg_tab_chosen(const document& traced); // the session shows its thread
void dbg_refresh();                          // before each prompt, too

} // namespace zalvor
