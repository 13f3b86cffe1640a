// What happens after an error: registers, traps, ⎕DMX, the report, the suspended function.
#include "codes/err.h"

#include "codes/event.h"
#include "codes/handlers.h"
#include "core/doors/callin.h"
#include "core/errors/caught.h"
#include "core/errors/dmx.h"
#include "core/errors/error_shown.h"
#include "core/errors/passed_on.h"
#include "core/errors/trap_search.h"
#include "core/errors/unwind.h"
#include "core/exec.h"
#include "core/threads/focus.h"
#include "core/threads/lifetime.h"
#include "core/threads/sync.h"
#include "memory/heap/memory1.h"
#include "memory/interrupts.h"
#include "platform/process.h"
#include "runtime/exits.h"
#include "runtime/waitwork.h"
#include "session/io.h"
#include "spaces/stack.h"

#include <atomic>
#include <chrono>
#include <thread>
#include <utility>

namespace zalvor {

namespace {

std::uint32_t latest_number = 0;
apl_error on_its_way; // to the loop, which meets it next

// Two errors look like their more common relatives to APL code.
std::uint32_t visible_number(std::uint32_t number) {
    if (number == err::file_tied_remotely) return err::file_tied;
    return number == err::file_access_converting ? err::file_access : number;
}

[[noreturn]] void end_session(std::uint32_t number) {
    try {
        if (number == err::quit_request) wsfile_continue_exit();
    } catch (const apl_error&) { // nobody reads any more
    } catch (const std::bad_alloc&) {
    }
    cmd_run_shutdown();
    constexpr int asked_to_end = 2;
    rt_exit(unsigned(number == err::quit_request && rt_exit_code == 0 ? asked_to_end : rt_exit_code));
}

// This thread may serve a callback from foreign code that another thread has called. The error then comes out in that
// thread, where a trap may take it.
bool trap_behind_request_awaits() {
    apl_thread* const waiter = sync_thread_behind_request();
    if (!waiter) return false;
    apl_thread& self = thr_self();
    thr_switch_to_thread(*waiter);
    const bool awaits = evt_trap_awaits(latest_number);
    thr_switch_to_thread(self);
    return awaits;
}

// Whoever has called from outside looks at the functions that have failed while they still stand there. True: it tells
// of the error itself.
bool tell_caller(const call_options* call) {
    if (!call) return sync_request_failed() || trap_behind_request_awaits();
    if (call->failed && *call->failed) (*call->failed)();
    return call->quiet;
}

// The error comes out where native code was called.
bool trap_around_call_awaits(const call_options* call) {
    if (!call || (call->kind != caller_kind::dotnet && call->kind != caller_kind::native_library)) return false;
    return evt_trap_awaits(latest_number);
}

// Who traps the end of the session may tidy up, but not go on for ever.
void insist_on_end() {
    constexpr std::chrono::seconds patience(5);
    constexpr std::uint64_t stack_bytes = 256 * 1024;
    static std::atomic<bool> insists = false;
    if (!io.exit_requested || insists.exchange(true)) return;
    os_start_thread(stack_bytes, [=] {
        std::this_thread::sleep_for(patience);
        insists = false;
        if (!io.exit_requested) return; // the user has stayed
        trap_spares_interrupts = true;
        ws_interrupt_pending = true;
        rt_sem_release_interrupt();
    });
}

apl_thread* main_line_elsewhere() { // null: it is what runs here, or has ended
    apl_thread* const main = thr_find(0);
    return main != &thr_self() && main->state() != thread_state::suspended ? main : nullptr;
}

// Where a line starts one small thread after the other, these take the interrupts. Who interrupts twice within a second
// means the line itself.
void interrupt_main_line_too() {
    if (!thr_user_insists) return;
    thr_user_insists = false;
    if (apl_thread* const main = main_line_elsewhere()) thr_interrupt(*main);
}

answer<bool> find_trap(const apl_error& error) {
    try {
        return trap_search(error);
    } catch (const apl_error& second) {
        if (second.is_request() || err_is_interrupt(second.number)) throw; // err_handle_any handles it next
        return false; // an error while traps are searched: nothing takes the first one
    }
}

} // namespace

void cmd_run_shutdown() {
    try {
        exec_broadcast_ws_event(ws_event::teardown);
        exec_broadcast_ws_event(ws_event::quitting);
        io_flush();
    } catch (const apl_error&) { // nobody reads any more
    } catch (const std::bad_alloc&) {
    }
    rt_run_exit_handlers();
}

void err_release_registers() {
    for (unsigned i = 1; i < register_count; ++i) register_at(i).release(); // all but the code
    pock_release(reg.function);
    pock_release(reg.pending_function);
}

std::uint32_t err_number() { return latest_number; }
void err_set_number(std::uint32_t number) { latest_number = number; }

bool err_may_be_caught_at_once(const apl_error& error) {
    if (!err_is_plain(error.number) || error.number == err::ws_full || io.exit_requested) return false;
    if (!evt_traps_may_take(error) || si_error_cut_target() != si_top()) return false;
    ws_interrupt_arrived();
    latest_number = visible_number(error.number);
    return true;
}

action err_handle_signal(const apl_error& error) {
    if (error.number == err::quit || error.number == err::quit_request) end_session(error.number);
    err_release_registers();
    exec.modes.entered_by_jump = 0; // the clause hasn't begun, and what handles the error isn't it
    const call_options* const call = exec_native_call();
    if (error.number == err::abandon && call) return exec_leave_native_call(0);
    if (error.number == err::silent_reset) {
        pock_release(reg.error_value);
        si_cut_back_on_error();
        return action::act_return_to_session;
    }
    if (!err_is_plain(error.number)) ws_interrupt_pending = false;
    ws_interrupt_arrived();
    if (err_is_interrupt(error.number)) interrupt_main_line_too();
    if (!error.is_request()) {
        latest_number = visible_number(error.number);
        if (!reg.code.is_pocket()) {
            pock_release(reg.error_location);
        } else {
            err_record_location();
            if (exec.running) {
                const answer<bool> trapped = find_trap(error);
                if (trapped.go != action::act_none) {
                    insist_on_end();
                    // Who traps an interrupt can be interrupted again.
                    ws_interrupts_armed = !thr_self().has(thread_flag::masks_interrupts);
                    return trapped.go;
                }
            }
        }
        // The end of the session is meant for the main line, too, even if that is shielded for a while.
        if (io.exit_requested && err_is_interrupt(error.number) && main_line_elsewhere()) ws_interrupt_pending = true;
        dmx_record_error(error);
        err_release_registers();
    }
    si_cut_back_on_error();
    si_cut_back_to_barrier();
    bool is_silent = error.number == err::quiet || error.number == err::step_stop;
    is_silent |= call ? call->quiet : bool(thr_running()->future); // a future keeps it
    if (!error.is_request()) {
        is_silent |= tell_caller(call);
        if (trap_around_call_awaits(call)) return exec_leave_native_call(latest_number); // also from within ⎕
    }
    if (!is_silent) {
        if (err_is_interrupt(error.number)) thr_ask_for_prompt();
        io_show_error(error.number);
        if (err_shown_hook) err_shown_hook(error.number);
        if (!call && !thr_self().owner) io_line_failed(error.number); // else its caller decides
    }
    si_unwind_to_suspension(false);
    if (si_is_suspended(si_top()) && !thr_fails_unseen()) {
        thr_set_debug_focus(thr_self());
        thr_pause_on_error();
    }
    return action::act_return_to_session;
}

action err_pass_on(apl_error error) {
    on_its_way = std::move(error);
    return action::act_handle_error;
}
apl_error err_passed_on() { return std::move(on_its_way); }

// Handling may fail itself, for want of room above all: the newer error is handled then, and at last none. Where there
// is no memory even for a prompt, this happens again and again until others have given some back, or the session ends.
action err_handle_any(apl_error error) {
    constexpr unsigned most_attempts = 3;
    constexpr std::chrono::milliseconds pause(10);
    const ws_reserve room;
    for (unsigned attempt = 1;; ++attempt) {
        try {
            return err_handle_signal(error);
        } catch (...) {
            error = err_from_exception();
            pock_release(reg.error_value); // it belongs to the older error
            if (attempt < most_attempts || error.is_request()) continue;
            if (io.exit_requested) end_session(err::quit_request);
            std::this_thread::sleep_for(pause);
            error.number = err::silent_reset;
        }
    }
}

} // namespace zalvor
