/*
 * Decides which thread has the session's prompt, and keeps `focus`, the number of that thread, in
 * step with the focus flag in the thread records. A thread that comes to the prompt passes through
 * thr_before_prompt, which parks it, lets others run for a bounded time, or lets it ask for a
 * line; thr_line_was_read then starts the count afresh. Moves of the focus to another thread go
 * through thr_set_debug_focus, which also wakes a suspended one. Pausing rests on the same flags.
 */
#include "core/threads/focus.h"

#include "codes/ide_notices.h"
#include "core/threads/view.h"
#include "runtime/clocks.h"
#include "runtime/settings/session_options.h"

#include <algorithm>

namespace zalvor {

namespace {

// Must name a thread that exists, since thr_focus_thread dereferences what thr_find gives. So a
// thread that ends passes the focus on before it is removed.
thread_id focus = 0;

// What a line has set going may finish before the next prompt, but threads that wake each other mustn't hold it up;
// nor must a crowd of them whose one round takes long.
constexpr unsigned most_rounds = 16;
constexpr double patience_ms = 2000; // of computing, so that the order is the same on a busy machine
constexpr double longest_ms = 5000;  // that it takes: native calls may only sleep
unsigned rounds = 0;
struct due_time {
    double computed_ms, elapsed_ms; // whichever comes first
};
std::optional<due_time> prompt_due;

bool is_suspended(const apl_thread& thread) { return thread.state() == thread_state::suspended; }

apl_thread* other_suspended(const apl_thread& than) {
    if (!thr_any_suspended()) return nullptr;
    for (apl_thread* thread : thr_all())
        if (thread != &than && is_suspended(*thread)) return thread;
    return nullptr;
}

action back_to_session() { return action::act_return_to_session; }

void set_flag(apl_thread& thread, word flag, bool on) {
    word& flags = thread.record()->flags;
    flags = on ? flags | flag : flags & ~flag;
    ide_notice(notice::threads);
}

} // namespace

apl_thread& thr_focus_thread() { return *thr_find(focus); }
void thr_forget_focus() { focus = 0; }

void thr_set_debug_focus(apl_thread& thread) {
    // The comparison needs the old number, and the old thread's flag can only be cleared while
    // `focus` still leads to it.
    if (focus != thread.number) ide_notice(notice::focus);
    set_flag(thr_focus_thread(), thread_flag::focus, false);
    focus = thread.number;
    set_flag(thread, thread_flag::focus, true);
    set_flag(thread, thread_flag::paused, false);
    if (is_suspended(thread)) thr_wake(thread);
}

// A thread that waits in ⎕ED is pending, and so is one that hasn't begun; but the latter is ready.
bool thr_serves_user(const apl_thread& thread) {
    return !thread.ready && (is_suspended(thread) || thread.state() == thread_state::pending);
}

void thr_wake_for_user(apl_thread* asked) {
    if (asked && thr_serves_user(*asked)) return thr_wake(*asked);
    if (thr_serves_user(thr_focus_thread())) return thr_wake(thr_focus_thread());
    // Kept in a variable because the iterator found below points into it.
    const std::vector<apl_thread*> threads = thr_all();
    const auto other = std::ranges::find_if(threads, [](const apl_thread* thread) { return thr_serves_user(*thread); });
    if (other != threads.end()) thr_wake(**other);
}

void thr_focus_to_suspended() {
    if (focus != thr_self().number) return;
    if (apl_thread* const other = other_suspended(thr_self())) thr_set_debug_focus(*other);
}

void thr_pass_focus_on(apl_thread& leaving) {
    apl_thread* const other = other_suspended(leaving);
    thr_set_debug_focus(other ? *other : *thr_find(0));
}

bool thr_prompt_is_overdue() {
    return prompt_due && (rt_thread_cpu_ms() > prompt_due->computed_ms || rt_elapsed_ms() > prompt_due->elapsed_ms);
}
// Both limits become 0, so the prompt is overdue as soon as either clock reads more than that.
void thr_ask_for_prompt() { prompt_due = due_time{}; }

action thr_before_prompt() {
    if (thr_count() == 1 || thr_no_slice_context()) return action::act_none;
    apl_thread& self = thr_self();
    // Another thread has the prompt: this one waits, and comes here again when it is woken. If the
    // thread with the focus is busy instead, this one takes the focus over.
    if (focus != self.number && is_suspended(thr_focus_thread()))
        return thr_wait(thread_state::suspended, back_to_session);
    thr_set_debug_focus(self);
    // With news for the others, rounds 0 to 15 yield and at 16 the prompt comes; without news
    // there is one yield at most, if the slice is over. The count stays until a line is read.
    const bool others_first = thr_others_have_news() ? rounds < most_rounds : rounds == 0 && thr_slice_is_over();
    if (!others_first || thr_prompt_is_overdue()) {
        prompt_due.reset();
        return action::act_none;
    }
    ++rounds;
    // Set by the first yield only, so that later rounds can't push the limit back. With clocks at
    // 500 and 9000 it becomes 2500 and 14000.
    if (!prompt_due) prompt_due = {rt_thread_cpu_ms() + patience_ms, rt_elapsed_ms() + longest_ms};
    return thr_yield(thread_state::suspended, action::act_return_to_session);
}

action thr_wait_for_line(int descriptor) {
    return thr_wait(thread_state::suspended, back_to_session, {.descriptor = descriptor});
}

void thr_line_was_read() {
    rounds = 0;
    prompt_due.reset();
    thr_set_state(thr_self(), thread_state::defined_function);
}

void thr_interrupt(apl_thread& thread) {
    set_flag(thread, thread_flag::interrupted, true);
    thr_wake_first(thread);
}

void thr_interrupt_dotnet_call() {
    apl_thread& shown = thr_focus_thread();
    if (shown.state() != thread_state::dotnet_method && shown.state() != thread_state::dotnet_property) return;
    thr_interrupt(shown);
}

bool thr_session_switch(thread_id number) {
    using enum thread_state;
    apl_thread* const thread = thr_find(number);
    const bool is_shown = number == focus || !is_suspended(thr_self()); // else it only was the last to run
    if (thread == &thr_self() && is_shown) return true;
    if (!thread || !thr_can_switch()) return false;
    switch (thread->state()) {
    // It is at its prompt already, so moving the focus is enough. The busy or waiting ones below
    // must be interrupted first.
    case suspended: break;
    case pending:
    case defined_function:
    case direct_function:
    case in_dq:
    case tsync:
    case hold:
    case delay:
    case tget:
    case tget_satisfied: thr_interrupt(*thread); break;
    default: return false;
    }
    apl_thread& left = thr_focus_thread();
    thr_set_debug_focus(*thread);
    // Only after the focus has moved, since thr_set_paused doesn't pause the thread that has it.
    thr_repause(left);
    return true;
}

void thr_repause(apl_thread& left) {
    if (cfg_options.thread_flags & thread_option::pause_on_error) thr_set_paused(left, true);
}

void thr_set_paused(apl_thread& thread, bool on) {
    const bool has_stack = thr_top(thread)->frame_class() != frame_kind::bottom;
    // If a condition fails, the flag is cleared even when `on` is true: neither the thread with
    // the focus nor one with nothing but its bottom frame is ever left paused here.
    set_flag(thread, thread_flag::paused, on && thread.number != focus && has_stack);
}

void thr_pause_others(bool on) {
    // The running thread gets false, so a pause of its own is lifted as well.
    for (apl_thread* thread : thr_all()) thr_set_paused(*thread, on && thread != &thr_self());
}

void thr_pause_on_error() {
    if (!(cfg_options.thread_flags & thread_option::pause_on_error)) return;
    for (apl_thread* thread : thr_all())
        if (thread != &thr_self() && !thread->has(thread_flag::masks_interrupts)) thr_set_paused(*thread, true);
}

void thr_unpause_after_error() {
    if (cfg_options.thread_flags & thread_option::pause_on_error) thr_pause_others(false);
}

} // namespace zalvor
