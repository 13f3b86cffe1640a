#include "ide/debugger/debugger.h"

#include "core/threads/focus.h"
#include "ide/debugger/stack_window.h"
#include "ide/debugger/threads_window.h"
#include "ide/debugger/token_window.h"
#include "ide/editor/editor_frame.h"

namespace zalvor {

void dbg_start() {
    dbg_register_stack();
    dbg_register_threads();
    dbg_register_token_pool();
}

const apl_thread& dbg_selected_thread() {
    const document* const traced = edfrm_chosen(window_role::trace);
    const apl_thread* const thread = traced ? thr_find(traced->thread) : nullptr;
    return thread ? *thread : thr_focus_thread();
}

void dbg_tab_chosen(const document& traced) {
    if (traced.role != window_role::trace) return;
    apl_thread* const thread = thr_find(traced.thread);
    if (thread && thread->state() == thread_state::suspended) thr_set_debug_focus(*thread);
    dbg_refresh();
}

void dbg_refresh() {
    dbg_sistack_fill(dbg_selected_thread());
    dbg_threads_refresh();
}

} // namespace zalvor
