#include "core/safepoint.h"

#include "classes/oo_ctors.h"
#include "core/doors/bytecode.h"
#include "core/doors/detour.h"
#include "core/doors/triggers.h"
#include "core/threads/view.h"
#include "memory/heap/memory1.h"
#include "memory/interrupts.h"
#include "memory/object_table.h"
#include "memory/values/pockutil.h"
#include "runtime/syserror.h"
#include "spaces/doors/net_doors.h"
#include "spaces/space_life.h"

namespace zalvor {

namespace {

// In a full workspace destructors wait for the end of the line, so that the program can make room.
bool has_room_to_begin() {
    constexpr word frames = 256; // words: those of the detour and of the call
    try {
        const temp_entry probe{held(pock_new(element_type::float64, 1, frames))};
        return true;
    } catch (const apl_error& error) {
        if (error.number != err::ws_full) throw;
        return false;
    }
}

bool destructor_runs() {
    for (const si_frame* frame = si_top(); !si_ends_thread(frame); frame = frame->below())
        if (frame->is(entry::destructor)) return true;
    return false;
}

// An instance whose destructor has run may be known only to itself.
void leave_for(held space) {
    const bool has_ended = ns_current_space()->flags & space_record::destructor_queued;
    const erased_value left{has_ended ? reg.current_space : held{}};
    ns_switch_to_space(space);
}

// act_none: the queue is empty.
action destroy_queued() {
    while (reg.pending_destructors) {
        const temp_entry instance{reg.pending_destructors};
        reg.pending_destructors = std::exchange(instance.value.as<space_record>()->pinned_link, held{});
        leave_for(instance.value);
        PASS_ON(oo_run_destructor(true));
    }
    return action::act_none;
}

// The last instance goes when it is no longer the current space, and may take others with it.
action end_destructors() {
    for (;;) {
        PASS_ON(destroy_queued());
        leave_for(reg.root_space);
        if (reg.pending_destructors.empty()) break;
    }
    pock_run_deferred_calls();
    rt_attention.deferred = !reg.pending_triggers.empty();
    return exec_end_detour();
}

} // namespace

action oo_run_pending_destructors(action resume) {
    if (reg.pending_destructors.empty() || destructor_runs()) return action::act_none; // that run empties the queue
    if (!has_room_to_begin()) return action::act_none;
    exec_begin_detour(entry::destructor, resume);
    return end_destructors();
}

action oo_resume_destructors() {
    reg.result.release();
    PASS_ON(oo_run_destructor(false));
    return end_destructors();
}

action exec_run_deferred(action resume) {
    if (exec.returned) return action::act_none; // a function passes through the statement
    rt_attention.deferred = false;
    pock_run_deferred_calls();
    net_dispose_postponed();
    PASS_ON(oo_run_pending_destructors(resume));
    return trig_fire(resume);
}

action exec_serve_attention(action next, std::uint32_t interrupt) {
    fatal_stand_still();
    const bool at_line = interrupt == err::interrupt_at_line;
    ws_hand_interrupt_on();
    if (at_line && ws_interrupts_armed && std::exchange(rt_attention.line_stop, false)) ws_interrupt_pending = true;
    ws_meet_interrupt(interrupt);
    if (bc_running) return next; // it will see to the rest when it has frames again
    if (rt_attention.deferred) PASS_ON(exec_run_deferred(next));
    if (!rt_attention.turn && !rt_attention.request) return next;
    return thr_timeslice_check(next, at_line);
}

} // namespace zalvor
