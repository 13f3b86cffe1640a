// The immediate-execution loop: what happens between two lines of the session.
#include "classes/oo_ctors.h"
#include "codes/event.h"
#include "codes/handlers.h"
#include "codes/messages/general_messages.h"
#include "core/doors/callin.h"
#include "core/functions/stepping.h"
#include "core/parse.h"
#include "core/threads/focus.h"
#include "core/threads/lifetime.h"
#include "core/threads/view.h"
#include "memory/heap/memory1.h"
#include "memory/heapcheck.h"
#include "memory/interrupts.h"
#include "memory/values/pockutil.h"
#include "runtime/attention.h"
#include "runtime/settings/cmdline.h"
#include "runtime/syserror.h"
#include "session/commands/host_command.h"
#include "session/io.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/trap.h"
#include "syntax/scan.h"
#include "zalvor.h"

namespace zalvor {

namespace {

void release_line() {
    reg.code.release();
    pock_release(reg.name_table);
    for (unsigned i = 1; i < register_count; ++i) register_at(i).release();
    pock_release(reg.function);
    pock_release(reg.pending_function);
}

void tokenise_text() {
    if (io_tokenise_input_line() != 0) err_signal(err::domain);
}

// A program that was made from a workspace asks nobody for lines, unless a function is suspended.
bool all_is_done() {
    return rt_host_options & ZALVOR_ENDS_WHEN_DONE && !exec.latent_wanted && io_first_expression.empty() &&
           io_pending_lines.empty() && si_top()->frame_class() == frame_kind::bottom;
}

bool input_is_asked_for() { return si_top()->is_context(entry::evaluated_input); }

// The tokenised line in the code register becomes what runs, in a context of its own: loops and traps of the line must
// not mix with those of a suspended function. Evaluated input has its context already.
action start_line() {
    if (!input_is_asked_for()) {
        si_push_function_frame(entry::session_line);
        auto frame = si_top<context_frame>();
        reg.code.take(frame->code);
        std::swap(reg.name_table, frame->names);
    }
    exec.running = true;
    ws_interrupts_armed = !thr_self().has(thread_flag::masks_interrupts);
    ws_interrupt_arrived(); // a command may have caught one
    thr_line_was_read();
    if (si_stepping) si_start_followed_line();
    return action::act_run_prepared_line;
}

// The latent expression of a workspace; a namespace there counts as nothing to run.
bool take_latent_expression() {
    if (!io_first_expression.empty()) {
        reg.right.set(pock_from_u32str(std::exchange(io_first_expression, {})));
        return true;
    }
    if (!std::exchange(exec.latent_wanted, false)) return false;
    reg.right.set(sysfn_sysvar_value(sysvar::lx));
    if (reg.right->is_nested() && reg.right->item_count() != 0) reg.right.share(reg.right->items()[0]);
    if (reg.right->is_character() && reg.right->item_count() != 0) return true;
    reg.right.release();
    return false;
}

// The error is that of the statement with the ⎕.
[[noreturn]] void fail_evaluated_input(std::uint32_t error) {
    si_restore_frame_space(si_top<context_frame>());
    si_pop_function_frame();
    si_pop_arg_frame();
    exec.running = true;
    err_signal(error);
}

// A script that asks for more input than there is has failed, not ended.
[[noreturn]] void end_of_input() {
    if (input_is_asked_for() && io_end_of_input_is_error()) fail_evaluated_input(err::eof_interrupt);
    oo_destroy_all_instances();
    err_signal(err::quit);
}

} // namespace

void exec_enter_main_loop() {
    exec_main_loop(action::act_top_level);
    err_signal(err::quit);
}

action exec_immediate_loop(session_task task) {
    const ws_reserve room; // even a full workspace takes a command
    evt_set_trap_room(task == session_task::run_trap_expression);
    if (task == session_task::resume_saved_statement) {
        exec.running = ws_interrupts_armed = true;
        return action::act_check_result;
    }
    exec.running = false;
    if (task == session_task::run_trap_expression) {
        {
            const ws_uninterrupted until_it_runs; // so an interrupt finds a line, and shows where
            si_unwind_to_suspension(true);
            tokenise_text();
        }
        return start_line();
    }
    release_line();
    fatal_stand_still();
    exec_broadcast_ws_event(ws_event::after_line);
    if (rt_switches.debug_flags & debug_flag::check_heap) {
        ws_check_heaps(heap_check::with_spaces);
        thr_check_stacks();
    } else if (rt_switches.debug_flags & debug_flag::free_dead_references) {
        ws_idle_collect(0);
    }
    exec.modes = {};
    ws_interrupts_armed = false;                                            // there is no line to interrupt
    if (&thr_self() == &thr_focus_thread()) rt_attention.line_stop = false; // the user waits for no other thread
    if (si_step_is_asked()) return si_take_step();
    PASS_ON(thr_before_prompt());
    PASS_ON(evt_run_session_events());
    if (si_stepping) si_end_steps();
    if (all_is_done()) end_of_input();
    if (take_latent_expression())
        tokenise_text();
    else
        switch (io_read_next_line(si_context_kind(si_top()) == context_kind::evaluated_input)) {
        case line_asked::ready: break;
        case line_asked::paused:
            if (ed_commands_wait(true) || si_step_is_asked()) return action::act_return_to_session;
            PASS_ON(evt_run_event_during_input());
            return thr_wait_for_line(io_input_descriptor);
        case line_asked::none: end_of_input();
        case line_asked::interrupted:
            if (input_is_asked_for()) fail_evaluated_input(err::input_interrupt);
            [[fallthrough]];
        case line_asked::start_again: PASS_ON(cmd_go_on_with_host()); return action::act_return_to_session;
        }
    return start_line();
}

// → alone: the latest suspended function and what called it are given up.
answer<token_state> exec_leave_suspension() {
    if (exec_native_call()) err_signal(err::domain, why::external_call_on_stack);
    si_cut_back_to(cut_to_suspension);
    if (!thr_self().owner || !si_is_thread_base(si_top())) return action::act_return_to_session;
    reg.result.release();
    return thr_run_and_finish(); // whoever waits for it gets no result, and no error of long ago
}

} // namespace zalvor
