// How threads begin and end: f&, ⎕TSYNC, ⎕TKILL.
#pragma once

#include "codes/event.h"
#include "core/threads/scheduler.h"

namespace zalvor {

action thr_run_and_finish(); // the running thread's function has ended; a result is in the result register

// A child of the running thread, to apply the function register to the argument registers, which are emptied.
apl_thread& thr_spawn_owned(const thread_owner* owner);
// A child of the session's thread that sees no function's names. It begins with `first`, which ends like a handler.
apl_thread& thr_spawn_server(const thread_owner* owner, handler first);

action thr_tsync();
action thr_tkill();

action thr_end_running();            // the running thread ends; whoever still waits for it gets no result
bool thr_fails_unseen();             // nobody can look at what failed: it serves others, or a script started it
void thr_leave_what_nobody_sees();   // after an error: the functions of such a thread
action thr_end_if_unwound();         // on the way to the prompt; a transfer when the thread has nothing left to show
void thr_drop_thread_frame();        // a cut-back meets the base frame: the thread ends, and its parent is cut back
void thr_remove(apl_thread& thread); // not the running one, and only within a thread_view_closed
void thr_take_over_pending(apl_thread& from);       // the running thread gets its triggers and destructors
void thr_take_over_unattended(apl_thread& waiting); // likewise, as its wait begins, which may be a long one
void thr_remove_all_others(); // the session's thread runs afterwards, as if there had never been another
word thr_end_servers();       // those that await a request; how many

exec_modes* evt_modes_kept_in(si_frame* frame); // of the statement that waits there for events, or null. In gui/
exec_modes* oo_modes_kept_in(si_frame* frame);  // of the one that waits there for a constructor, or null. In classes/

void thr_ws_event_hook(ws_event event);

} // namespace zalvor
