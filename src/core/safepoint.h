// The safe point: where running code serves the attention word. Lines of defined functions, calls and lines of direct
// functions, and jumps back within a line pass it; only there, and where they wait, do threads change.
#pragma once

#include "core/exec.h"
#include "runtime/attention.h"

namespace zalvor {

action exec_serve_attention(action next, std::uint32_t interrupt);

// `next` is what the caller was about to return; it is done now or after whatever comes first. `interrupt` is the error
// that Ctrl+C signals here: err::interrupt_at_line where a line is about to begin, the only place for a weak interrupt.
inline action exec_safe_point(action next, std::uint32_t interrupt = err::interrupt) {
    return rt_attention.raised() ? exec_serve_attention(next, interrupt) : next;
}

// Runs queued destructors, then triggers, and goes on with `resume`; act_none: nothing runs. This doesn't wait for a
// safe point, but comes before the next token.
action exec_run_deferred(action resume);

action oo_run_pending_destructors(action resume);
action oo_resume_destructors(); // one has ended

} // namespace zalvor
