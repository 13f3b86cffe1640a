/*
 * Registers the debugger's tools when the session starts, and refreshes the stack and thread lists
 * after a change of tab or a workspace event. The token pool is only registered here, not
 * refreshed.
 */
#include "ide/debugger/debugger.h"

#include "core/threads/focus.h"
#include "ide/debugger/stack_window.h"
#include "ide/debugger/threads_window.h"
#include "ide/debugger/token_window.h"
#include "ide/documents/document.h"

namespace zalvor {

void dbg_start() {
    dbg_register_stack();
    dbg_register_threads();
    dbg_register_token_pool();
}

void dbg_tab_chosen(const document& traced) {
    if (traced.role != window_role::trace) return;
    apl_thread* const thread = thr_find(traced.thread);
    if (thread && thread->state() == thread_state::suspended) thr_set_debug_focus(*thread);
    dbg_refresh();
}

void dbg_refresh() {
    const document* const traced = ed_window_by_id(dbg_traced_in_view);
    const apl_thread* const thread = traced ? thr_find(traced->thread) : nullptr;
    // Without a traced document in view, or once its thread has ended, the stack is that of the
    // focus thread.
    dbg_sistack_fill(thread ? *thread : thr_focus_thread());
    dbg_threads_refresh();
}

void dbg_workspace_event(ws_event event) {
    if (event == ws_event::after_line) dbg_refresh();
}

} // namespace zalvor
