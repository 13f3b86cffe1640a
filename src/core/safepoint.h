// The safe point: where running code serves the attention word. Lines of defined functions, calls and lines of direct
// functions, and jumps back within a line pass it; only there, and where they wait, do threads change.
#pragma once

#include "core/exec.h"
#include "runtime/attention.h"

namespace zalvor {

action exec_serve_attention(action next, std::uint32_t interrupt);

// `next` is what the caller was about to return; it is done now or after whatever comes first.
inline action exec_safe_point(action next, std::uint32_t interrupt = err::interrupt) {
    return rt_attention.raised() ? exec_serve_attention(next, interrupt) : next;
}

void exec_stop_at_line(); // a weak interrupt: what runs stops before its next line

// Queued destructors, then triggers; act_none when nothing runs. They don't wait for a safe point: any token will do.
action exec_run_deferred(action resume);

action oo_run_pending_destructors(action resume);
action oo_resume_destructors(); // one has ended

} // namespace zalvor
