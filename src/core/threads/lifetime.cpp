/*
 * Starts threads, hands their results to those who wait, and takes threads apart. new_thread sets
 * up a record and wakes the thread; when its function is done, finish gives the outcome to the
 * owner or the waiters, then parks the thread or ends it. A running thread can only let go of what
 * others need and wait as exiting, while thr_remove takes down one that doesn't run. For ⎕TSYNC
 * three things must agree: the waiters listed in each awaited thread, the count in the waiter's
 * `awaited`, and the array of results in its record.
 */
#include "core/threads/lifetime.h"

#include "codes/messages/general_messages.h"
#include "core/doors/detour.h"
#include "core/parse.h"
#include "core/threads/focus.h"
#include "core/threads/hold.h"
#include "core/threads/queries.h"
#include "core/threads/steps.h"
#include "core/threads/token_pool.h"
#include "core/threads/view.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "operators/op.h"
#include "session/io.h"
#include "spaces/doors/object_doors.h"
#include "spaces/structure_frames.h"

#include <algorithm>
#include <unordered_set>

namespace zalvor {

namespace {

apl_thread& new_thread(slot& record, apl_thread& parent, const thread_owner* owner, handler first) {
    const held base = thr_new_list(1); // the thread's lowest frame: an empty list has the right type
    const auto made = record.value.as<thread_record>();
    made->saved_top = base;
    made->space = pock_share(reg.current_space);
    made->previous_space = pock_share(reg.previous_space);
    if (parent.has(thread_flag::children_mask_interrupts)) made->flags = thread_flag::masks_interrupts;
    apl_thread& thread = thr_add(record);
    thread.parent = &parent;
    thread.dotnet_domain = parent.dotnet_domain;
    ++parent.children;
    thread.owner = owner;
    thread.resume = first;
    // Comes last, when the owner and the handler to begin with are in place.
    thr_wake(thread);
    return thread;
}

action thr_start_pending() { return action::act_apply_then_resume; }

// ⎕TSYNC

// Whether a shy result is given is decided by the modes of the call, which frames have kept. Direct functions have
// handed theirs on to the calls that end them. A trigger, destructor, setter or constructor that runs just now gives
// nothing itself: the statement around it decides.
void want_result(apl_thread& thread) {
    std::vector<exec_modes*> deciding{&thread.modes};
    // From the top frame down to the base. A direct function adds its caller's modes; any other
    // frame that keeps modes replaces what was collected, since it decides for all above it. With
    // a direct function, a context and another direct function, the modes of the context and of
    // the lower function's caller remain.
    for (si_frame* f = thread.record()->saved_top.as<si_frame>(); !si_ends_thread(f); f = f->below()) {
        if (is_dfn(f))
            deciding.push_back(&static_cast<dfn_frame*>(f)->caller_modes);
        else if (f->frame_class() == frame_kind::context)
            deciding.assign(1, &static_cast<context_frame*>(f)->modes);
        else if (exec_modes* const of_wait = evt_modes_kept_in(f))
            deciding.assign(1, of_wait);
        else if (exec_modes* const around_detour = exec_modes_put_aside_in(f))
            deciding.assign(1, around_detour);
        else if (exec_modes* const around_constructor = oo_modes_kept_in(f))
            deciding.assign(1, around_constructor);
    }
    for (exec_modes* modes : deciding) modes->result_expected = 1;
}

std::unordered_set<const apl_thread*> thr_mark_waiters() { // the running thread, and all that wait for it somehow
    // The running thread is marked too, so waiting for oneself counts as a deadlock.
    std::unordered_set<const apl_thread*> marked{&thr_self()};
    for (std::vector<const apl_thread*> open{&thr_self()}; !open.empty();) {
        const apl_thread* const thread = open.back();
        open.pop_back();
        for (const apl_thread::waiter& waiter : thread->waiters)
            if (marked.insert(waiter.thread).second) open.push_back(waiter.thread);
    }
    return marked;
}

void thr_remove_waiter(apl_thread& waiter) {
    // A count of 0 means that no thread lists this one any more, and the search is spared. The
    // array is released in either case, since it may be complete but not yet fetched.
    if (std::exchange(waiter.awaited, 0) != 0)
        for (apl_thread* thread : thr_all())
            std::erase_if(thread->waiters, [&](apl_thread::waiter w) { return w.thread == &waiter; });
    pock_release(waiter.record()->awaited);
}

action thr_tsync_wait() {
    // Also the handler that runs after a wake: while results are outstanding it waits again.
    if (thr_self().awaited != 0) return thr_wait(thread_state::tsync, thr_tsync_wait, {.cancel = thr_remove_waiter});
    temp_entry results;
    results.take(thr_running()->awaited);
    const held *const items = results->items(), *const end = items + results->item_count();
    // An item is still empty if its number had no thread or that thread gave no result; then the
    // whole call gives none. The test must come before the items are used.
    if (std::find(items, end, held{}) != end) return action::act_none;
    if (results->rank() == 0) return give(pock_share(*items));
    pock_simplify(results);
    return give(results.give());
}

void release_waiters(apl_thread& thread, held result) {
    // The list is emptied as it is taken, so a result is delivered once. When the thread is let go
    // later, nobody is left to be given an empty one.
    for (const auto [waiter, position] : std::exchange(thread.waiters, {})) {
        waiter->record()->awaited->items()[position] = pock_share(result);
        // A thread named twice is listed twice and counted twice, so the waiter wakes at the last
        // of its positions.
        if (--waiter->awaited != 0) continue;
        thr_set_state(*waiter, thread_state::tsync_satisfied);
        thr_wake(*waiter);
    }
}

action thr_deliver_result() {
    // Must be asked before release_waiters empties the list: a result that somebody waited for
    // isn't displayed.
    const bool shown = thr_self().waiters.empty();
    release_waiters(thr_self(), reg.result.value);
    reg.right.take(reg.result);
    return shown && reg.right ? io_display_value() : action::act_none;
}

// Names itself as the handler, so a wake that brings nothing else to do parks the thread again.
action stay_parked() { return thr_wait(thread_state::awaiting_request, stay_parked); }

action finish(std::uint32_t error) {
    const thread_owner* const owner = thr_self().owner;
    thr_self().failure = 0;
    // Only an owner hears of the error. Waiters get whatever is in the result register, which
    // thr_end_if_unwound has emptied.
    PASS_ON(owner ? owner->finished(error) : thr_deliver_result());
    return thr_self().has(thread_flag::parks) ? stay_parked() : thr_end_running();
}

// Ending

// The frames hold their own values, since the thread doesn't run. Functions that outlive it must not find them.
void drop_frames(thread_record* record) {
    while (record->saved_top) {
        held frame = record->saved_top;
        // The link is taken out of the frame first, so that releasing the frame doesn't take the
        // rest of the chain with it.
        record->saved_top = std::exchange(frame.as<si_frame>()->link, held{});
        if (frame.as<si_frame>()->frame_class() == frame_kind::context)
            ctrl_abandon_structures(frame.as<context_frame>());
        pock_release(frame);
    }
}

// May run twice for one thread, from thr_end_running and then from thr_remove. What was let go is
// emptied each time, so the owner's `removed` is called once.
void let_others_go_on(apl_thread& ending) {
    thr_release_all_holds(ending);
    // Whoever still waits gets an empty item, and so no result from ⎕TSYNC.
    release_waiters(ending, {});
    if (ending.has(thread_flag::focus)) thr_pass_focus_on(ending);
    if (const thread_owner* owner = std::exchange(ending.owner, nullptr)) owner->removed(ending);
}

template <class Link> void append_queue(held& queue, held& more, Link link_of) {
    if (more.empty()) return;
    held* end = &queue;
    while (*end) end = &link_of(*end);
    // The end of the queue is an empty link: the swap hangs the whole second chain there and
    // leaves its old head empty. With a, b and c, d the queue becomes a, b, c, d.
    std::swap(*end, more);
    rt_attention.deferred = true;
}

void hand_children_to_parent(apl_thread& thread) {
    if (thread.children == 0) return;
    // The thread itself is still counted, and thr_remove takes it off afterwards: a parent with 3
    // children that takes over 2 has 5, then 4.
    thread.parent->children += thread.children;
    for (apl_thread* child : thr_all()) {
        if (child->parent != &thread) continue;
        child->parent = thread.parent;
        pock_release(child->record()->ancestry);
        child->record()->ancestry = pock_share(thread.record()->ancestry);
    }
}

// Children before their parents, so that none is handed on.
void remove_all(std::vector<apl_thread*> threads) {
    if (threads.empty()) return;
    // Relies on a child having a higher number than its parent.
    std::ranges::sort(threads, std::greater(), &apl_thread::number);
    const thread_view_closed meanwhile;
    for (apl_thread* thread : threads) thr_remove(*thread);
}

bool takes_descendants() {
    // Without a left argument the descendants go too.
    if (reg.left.empty()) return true;
    pock_require_array(reg.left);
    if (reg.left->item_count() != 1) err_signal(err::length);
    local_acc flag(reg.left, value_type::boolean);
    flag.next();
    return flag.boolean;
}

// A number that thread_id can't hold would be cut down to that of some other thread; the
// comparison gives null for it instead.
apl_thread* numbered(std::int64_t number) { return number == thread_id(number) ? thr_find(number) : nullptr; }

std::vector<apl_thread*> threads_to_kill() {
    const bool descendants = takes_descendants();
    const std::vector<std::int64_t> numbers = pock_ints(reg.right);
    if (numbers.size() == 1) { // one of thousands is found without a look at the others
        apl_thread* const thread = numbered(numbers[0]);
        if (!thread) return {};
        // Thread 0, and a thread whose children go with it, need the full search below.
        if (thread->number != 0 && (!descendants || thread->children == 0)) return {thread};
    }
    const std::unordered_set<std::int64_t> named(numbers.begin(), numbers.end());
    // Climbs from each thread through its parents until one is named. For 0 with descendants,
    // thread 0 stays and those whose parents lead up to it go; without descendants only the
    // thread's own number is looked at.
    const auto is_spared = [&](const apl_thread* thread) {
        if (thread->number == 0) return true;
        for (; thread; thread = descendants ? thread->parent : nullptr)
            if (named.contains(thread->number)) return false;
        return true;
    };
    std::vector<apl_thread*> threads = thr_all();
    std::erase_if(threads, is_spared);
    return threads;
}

} // namespace

apl_thread& thr_spawn_owned(const thread_owner* owner) {
    temp_entry record{thr_new_record()};
    thr_hand_down_view(record);
    apl_thread& thread = new_thread(record, thr_self(), owner, thr_start_pending);
    thread_record* const made = thread.record();
    // The thread is awake already, but these fields may still be filled in, as it can't run before
    // the running one gives up its turn.
    made->function = std::exchange(reg.function, held{});
    made->left = reg.left.give();
    made->right = reg.right.give();
    made->code = pock_share(reg.code.value); // an error of a primitive function shows in this line
    made->names = pock_share(reg.name_table);
    made->statement_offset = exec.statement_offset;
    // Kept as an offset from the start of the code; 0 if there is no current token.
    made->token = token_pointer() ? token_pointer() - code_start() : 0;
    thr_running()->flags |= thread_flag::switch_requested;
    // With the flag above, asks the running thread to switch soon, so that the new one gets its
    // turn.
    rt_attention.turn = true;
    return thread;
}

apl_thread& thr_spawn_server(const thread_owner* owner, handler first) {
    temp_entry record{thr_new_record()};
    return new_thread(record, *thr_find(0), owner, first);
}

action thr_run_and_finish() { return finish(0); }

void thr_take_over_pending(apl_thread& from) {
    thread_record* const record = from.record();
    append_queue(reg.pending_triggers, record->pending_triggers,
                 [](held queued) -> held& { return queued.as<si_frame>()->link; });
    append_queue(reg.pending_destructors, record->pending_destructors,
                 [](held queued) -> held& { return queued.as<space_record>()->pinned_link; });
}

void thr_take_over_unattended(apl_thread& waiting) {
    const thread_record* const record = waiting.record();
    if (record->pending_triggers.empty() && record->pending_destructors.empty()) return;
    for (const si_frame* frame = thr_top(waiting); !si_ends_thread(frame); frame = frame->below())
        if (frame->is(entry::destructor) || frame->is(entry::trigger)) return; // the others follow it
    thr_take_over_pending(waiting);
}

// It is removed at the next switch, which may be a long time away.
action thr_end_running() {
    // Done now and not at the removal, so that nobody is held up until then.
    let_others_go_on(thr_self());
    return thr_wait(thread_state::exiting, nullptr);
}

bool thr_fails_unseen() { return thr_self().owner || (io.script && thr_self().number != 0); }

void thr_leave_what_nobody_sees() {
    apl_thread& self = thr_self();
    // Input that is being evaluated for the user is left standing, even when a script runs; a
    // thread with an owner has no such exception.
    const bool asks_user = !self.owner && si_context_kind(si_top()) == context_kind::evaluated_input;
    if (!thr_fails_unseen() || asks_user) return;
    // The first error is kept if others follow. thr_end_if_unwound passes it to finish once the
    // stack is cut back to the base.
    if (self.failure == 0) self.failure = err_number();
    si_cut_back_keeping_diagnostics(si_base_frame());
}

action thr_end_if_unwound() {
    if (!si_is_thread_base(si_top())) return action::act_none;
    // Otherwise finish would deliver a value left over from before the failure.
    reg.result.release();
    return finish(thr_self().failure);
}

action thr_tsync() {
    const std::vector<std::int64_t> numbers = pock_ints(reg.right);
    if (numbers.empty()) return action::act_none;
    if (!thr_can_switch()) err_signal(err::domain, why::cannot_tsync_within_callback);
    const auto marked = thr_mark_waiters();
    // A number without a thread gives null, which is never marked, so it passes and its item stays
    // empty.
    if (std::ranges::any_of(numbers, [&](std::int64_t n) { return marked.contains(numbered(n)); }))
        err_signal(err::deadlock);
    const held results = op_nested_like(reg.right);
    // The record shares this array with the local variable; release_waiters writes each result
    // into it.
    thr_running()->awaited = results;
    try {
        for (word i = 0; i < numbers.size(); ++i)
            if (apl_thread* const thread = numbered(numbers[i])) {
                thread->waiters.push_back({&thr_self(), i});
                // Raised only after the entry exists, so that the count is right if memory runs
                // out between them. For 4 9 4 without a thread 9 it ends at 2, with positions 0
                // and 2.
                ++thr_self().awaited;
                if (exec.modes.result_expected) want_result(*thread);
            }
    } catch (...) {
        thr_remove_waiter(thr_self());
        throw;
    }
    return thr_tsync_wait();
}

action thr_tkill() {
    std::vector<apl_thread*> threads = threads_to_kill();
    // Before the removal, while the pointers are still good; the running thread's own number is
    // included.
    if (exec.modes.result_expected) reg.result.set(thr_numbers_of(threads));
    const bool ends_itself = std::erase(threads, &thr_self()) != 0;
    // Checked before anything is removed, so that the error leaves all threads as they were.
    if (ends_itself && !thr_can_switch()) err_signal(err::domain, why::external_call_on_stack);
    remove_all(std::move(threads));
    return ends_itself ? thr_end_running() : action::act_none;
}

void thr_drop_thread_frame() {
    // Fetched before the switch, after which thr_self is the parent.
    apl_thread& parent = *thr_self().parent;
    if (thr_self().has(thread_flag::focus)) thr_set_debug_focus(parent);
    thr_set_state(thr_self(), thread_state::exiting);
    thr_switch_to_thread(parent);
    // The parent may have been waiting for something; it is to be cut back, so that wait must not
    // be taken up again.
    thr_cancel_wait(parent);
    thr_set_state(parent, thread_state::defined_function);
    ws_clear_registers();
    pock_release(reg.function);
    pock_release(reg.pending_function);
}

void thr_remove(apl_thread& thread) {
    // First, so that the wait's own cancel handler still finds the thread whole: for a hold it
    // leaves the queues or gives back what was just granted.
    thr_cancel_wait(thread);
    let_others_go_on(thread);
    hand_children_to_parent(thread);
    if (thread.record()->owns_objects && gui_hand_over_thread_objects(thread.number, thread.parent->number))
        thread.parent->record()->owns_objects = 1;
    --thread.parent->children;
    drop_frames(thread.record());
    // After the frames are gone, and before thr_erase, so that triggers and destructors still
    // queued here run in the running thread.
    thr_take_over_pending(thread);
    thr_erase(thread);
}

void thr_remove_all_others() {
    apl_thread& session = *thr_find(0);
    // The session's thread has to be the running one, since remove_all can't take down the thread
    // that runs.
    thr_switch_to_thread(session);
    thr_cancel_wait(session);
    thr_set_state(session, thread_state::defined_function);
    std::vector<apl_thread*> others = thr_all();
    std::erase(others, &session);
    remove_all(std::move(others));
    thr_empty_token_pool();
    thr_table()->next_number = 1;
}

word thr_end_servers() {
    std::vector<apl_thread*> servers = thr_all();
    std::erase_if(servers,
                  [](const apl_thread* t) { return t->ready || t->state() != thread_state::awaiting_request; });
    // Passes a copy, because the number of servers is still needed below.
    remove_all(servers);
    return servers.size();
}

void thr_ws_event_hook(ws_event event) {
    if (event != ws_event::cleared) return;
    // The tables of tokens and of the focus refer to threads, so they must be emptied along with
    // them: the holders and waiters in hold.cpp are plain pointers.
    thr_forget_all();
    thr_forget_steps();
    thr_forget_focus();
    thr_forget_holds();
    thr_empty_token_pool();
}

} // namespace zalvor
