// Defined functions run line by line: each statement that ends comes back here to learn what runs next.
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "core/doors/bytecode.h"
#include "core/exec.h"
#include "core/functions/dfn.h"
#include "core/functions/profile.h"
#include "core/functions/stepping.h"
#include "core/safepoint.h"
#include "core/statements.h"
#include "core/structures/ctrl_left.h"
#include "core/structures/ctrl_places.h"
#include "core/structures/ctrl_statement.h"
#include "core/watch/aplmon.h"
#include "core/watch/monitor.h"
#include "memory/heap/memory1.h"
#include "memory/values/acc.h"
#include "memory/values/unshare.h"
#include "session/io.h"
#include "spaces/shadow.h"
#include "spaces/space.h"
#include "spaces/trap.h"
#include "syntax/ctrl_match.h"

namespace zalvor {

namespace {

using line = code_pocket::line;

// The bits that take next_line off its short path. no_statement isn't among them, as it has its
// own test there.
constexpr std::uint32_t needs_attention = line::stop | line::trace | line::monitor;

// How the driver came to a line: stops hold only where the function itself goes on.
enum class arrival { running, resumed };

// The pointer is at the last byte of the line; if that is already the token of the line's start,
// there is nothing between.
bool holds_nothing(const std::uint8_t* last) { return *last == token::line_start; }

// Returns if neither stepping nor a stop bit holds the line. Otherwise it signals, with f->line
// still at this line, so that the call can later go on here.
void stop_before(context_frame* f, code_pocket* code, line l) {
    const bool is_step = si_stepping && si_is_followed(f) && !si_is_passed_over(code, unsigned(f->line));
    if (!is_step && !(l.bits & line::stop)) return;
    if (is_step) si_stop_for_step();
    err_signal(err::stop_at_line);
}

action leave_function(arrival how);

action next_line(arrival how) {
    context_frame* f = si_top<context_frame>();
    code_pocket* code = reg.code.value.as<code_pocket>();
    const unsigned count = code->line_count();
    for (;; ++f->line) {
        if (f->line >= count) {
            if (rt_attention.deferred) PASS_ON(exec_run_deferred(action::act_run_line)); // while its names are there
            si_top<context_frame>()->line = 0;                                           // the frame may have moved
            return leave_function(how);
        }
        const line l = code->lines()[f->line];
        token_pointer() = code->at(l.offset()); // a call that stops before the line stands there
        // Set when the call has resumed inside a clause. Beginning the clause can move the stack,
        // so both pointers are fetched again.
        if (exec.modes.entered_by_jump) [[unlikely]] {
            si_begin_clause();
            f = function_frame(); // it may have moved
            code = reg.code.value.as<code_pocket>();
        }
        if (rt_attention.raised()) [[unlikely]]
            ws_meet_interrupt(err::interrupt_at_line);
        exec.modes.statement_value = exec.modes.traced = 0;
        if ((l.bits & needs_attention) | si_stepping) [[unlikely]] {
            // A resumed call has already stopped here; testing the bit again would hold it at the
            // same line each time it is resumed.
            if (how == arrival::running) stop_before(f, code, l);
            exec.modes.statement_value = exec.modes.traced = (l.bits & line::trace) != 0;
            // As the test for an empty line is in the else branch, a line with one of these bits
            // is not skipped for being empty, and a stop on it still holds.
            if (l.bits & line::monitor) si_monitor_start(f, monitored::line);
        } else if (holds_nothing(token_pointer())) {
            continue;
        }
        // Tested after the stop, so a line of local names can hold the call although it runs
        // nothing.
        if (l.bits & line::no_statement) continue;
        if (profile_active) [[unlikely]]
            sysfn_profile_count_line(unsigned(f->line));
        return exec_safe_point(action::act_start_line, err::interrupt_at_line);
    }
}

// Ends one statement and starts the search for the next. A traced result is shown and released
// first, so si_show_value doesn't show it a second time.
action finish_statement() {
    if (exec.modes.traced) {
        io_show_trace(reg.result);
        reg.result.release();
    }
    if (!reg.result.empty()) PASS_ON(si_show_value());
    si_monitor_stop(si_top<context_frame>(), monitored::line);
    // The line moves on last: the display and the monitor still belong to the line that has ended.
    ++si_top<context_frame>()->line;
    return next_line(arrival::running);
}

// Puts back the registers that a running call needs, from what si_push_call has stored in its
// frame: f->source is the function's table of names.
void si_reload_top_function(context_frame* f) {
    reg.code.share(f->function.as<function_object>()->code);
    pock_release(reg.name_table);
    reg.name_table = pock_share(f->source);
}

void take_named_result(const symtab_entry* name) {
    switch (name->classified()) {
    case name_class::undefined: return;
    case name_class::variable:
    case name_class::space:
    case name_class::type_path_space: return reg.result.share(name->value);
    case name_class::function: return reg.work.share(name->value);
    default: err_signal(err::syntax);
    }
}

// A strand of result names gives a vector, or nothing when one of them has no value.
void take_strand_result(unsigned first, unsigned count) {
    reg.result.set(pock_new(element_type::nested, 1, count));
    for (unsigned i = 0; i < count; ++i) {
        const symtab_entry* name = shadow_names_of(si_top<context_frame>())->begin()[first + i].name.as<symtab_entry>();
        switch (name->classified()) {
        // With results (a b c) and no value for b, the loop ends at b and drops the whole vector,
        // with the a that is already in it.
        case name_class::undefined: return reg.result.release();
        case name_class::variable:
        case name_class::space: reg.result->items()[i] = pock_share(name->value); break;
        default: err_signal(err::syntax);
        }
    }
    pock_simplify(reg.result);
}

// Looks from the end of the plan for the run of results. With the kinds other, result, result,
// argument, the first loop stops at 3, which is the end, and the second at 1: two results from
// index 1 on. Without results both stop at 0 and nothing is taken.
void take_result(const function_object* function) {
    const local_frame* plan = function->locals.as<local_frame>();
    const std::uint32_t flags = function->header_flags();
    // Results stand before the arguments and operands.
    unsigned i = plan->entries;
    const auto kind = [&](unsigned at) { return local_kind(const_cast<local_frame*>(plan)->begin()[at].flags); };
    while (i > 0 && kind(i - 1) != local_kind::result) --i;
    const unsigned end = i;
    while (i > 0 && kind(i - 1) == local_kind::result) --i;
    if (flags & header::result_strand) return take_strand_result(i, end - i);
    if (i < end) take_named_result(shadow_names_of(si_top<context_frame>())->begin()[i].name.as<symtab_entry>());
}

// Tests for interrupts and stops come before the result is taken. If one of them signals, the
// frame is still whole with its line at 0, and the call can leave later with arrival::resumed,
// which passes the stops.
action leave_function(arrival how) {
    context_frame* f = si_top<context_frame>();
    ws_meet_interrupt(err::interrupt_at_line);
    if (si_stepping && how == arrival::running && si_is_followed(f)) si_stop_for_step();
    const line exit = reg.code.value.as<code_pocket>()->lines()[0];
    if (exit.bits & line::stop && how == arrival::running) err_signal(err::stop_at_line);
    const std::uint32_t flags = f->function.as<function_object>()->header_flags();
    if (flags & header::result) take_result(f->function.as<function_object>());
    // Unlike in finish_statement the result is kept after it is shown, because the caller still
    // needs it.
    if (exit.bits & line::trace) io_show_trace(reg.result);
    si_monitor_stop(si_top<context_frame>(), monitored::call);
    return si_leave_call();
}

// Where a branch goes: nothing for an empty target.
bool branch_target(std::int64_t& target) {
    if (reg.right.value == reg.empty_numeric) return false;
    pock_require_array(reg.right);
    // The rank is tested before the count, so an empty matrix is a rank error and not a branch to
    // nowhere.
    if (reg.right->rank() > 1) err_signal(err::rank);
    if (reg.right->item_count() == 0) return false;
    local_acc reader(reg.right, value_type::signed64);
    reader.next();
    target = reader.int64;
    return true;
}

void go_to(std::int64_t target) {
    const word count = reg.code.value.as<code_pocket>()->line_count();
    const word line = target < 1 || word(target) > count ? count : word(target);
    if (line != count) ctrl_leave_by_jump(line); // else the end of the call ends everything
    // Stopped before the line changes, so that the time counts for the line that branched.
    si_monitor_stop(si_top<context_frame>(), monitored::line);
    si_top<context_frame>()->line = line;
}

} // namespace

action si_show_value() {
    // The value moves, and reg.result is empty afterwards, so no later step takes it for the
    // result of the next statement.
    reg.right.take(reg.result);
    PASS_ON(io_display_value());
    reg.right.release();
    return action::act_none;
}

// A left argument may be required, optional or refused. Where header::left_optional stands beside
// header::left, both forms of call pass.
void si_check_valence(std::uint32_t flags) {
    const bool given = !reg.left.empty();
    if (!given && flags & header::left && !(flags & header::left_optional))
        err_signal(err::syntax, why::function_requires_left_argument);
    if (given && !(flags & header::left)) err_signal(err::syntax, why::function_does_not_take_left_argument);
}

// Sets up the frames and registers of a call from reg.function and its arguments; nothing of the
// function runs yet. Valence is checked first, so that a wrong call fails before there are frames
// to undo.
void si_push_call() {
    const ws_uninterrupted until_it_begins; // else a trigger, callback or destructor would be lost
    const aplmon_measure measure(aplmon_category::call_set_up);
    const std::uint32_t flags = reg.function.as<function_object>()->header_flags();
    si_check_valence(flags);
    // Noted before the names are localised, so it tells how the call was written, whatever becomes
    // of reg.left.
    const bool monadic = reg.left.empty();
    const bool compiled = reg.function.as<function_object>()->compiled && bc_runs_compiled(reg.function);
    // The locals go onto the stack before the function's own frame, and si_leave_call takes both
    // down in the opposite order.
    compiled ? bc_localise_call() : shadow_localise_call();
    si_push_function_frame(entry::running);
    si_top<context_frame>()->runs_bytecode = compiled;
    exec.modes.monadic_call = monadic;
    exec.modes.entered_by_jump = 0;
    exec.modes.member_context = 0;

    context_frame* const f = si_top<context_frame>();
    // From here on the frame owns the function, and reg.function is free for calls made inside.
    f->function = std::exchange(reg.function, held{});
    const auto function = f->function.as<function_object>();
    // The frame keeps its own share of the names beside the one in the register, and
    // si_reload_top_function gets them back from it.
    f->source = pock_share(function->names);
    reg.name_table = pock_share(function->names);
    reg.code.value = pock_share(function->code);
    f->line = 1;
    // Errors are shown here until an instruction tells its own place.
    if (compiled) token_pointer() = function->lines()->at(function->lines()->lines()[0].offset());
    if (function->lines()->lines()[0].bits & line::monitor) [[unlikely]]
        si_monitor_start(f, monitored::call);
    // The profiler asks the top frame for its function, so this must wait until the frame is
    // filled.
    if (profile_active) [[unlikely]]
        sysfn_profile_enter_function();
    if (si_stepping) [[unlikely]]
        si_enter_followed_level();
}

action si_leave_call() {
    // Read now, because the frame that holds the function is popped below.
    const std::uint32_t flags = si_top<context_frame>()->function.as<function_object>()->header_flags();
    if (profile_active) [[unlikely]]
        sysfn_profile_leave_function();
    si_pop_function_frame();
    while (si_top()->frame_class() == frame_kind::locals) si_pop_localisation_frame();
    return si_return_to_caller(flags);
}

// The entry from outside into the driver. A new call and a branch arrive as running, so stops hold
// at their line; restart and resume arrive as resumed and pass the stop they may have stood at.
action si_function_step(line_step step) {
    switch (step) {
    case line_step::call:
        si_push_call();
        return si_top<context_frame>()->runs_bytecode ? action::act_run_bytecode : next_line(arrival::running);
    case line_step::run_line: return next_line(arrival::running);
    case line_step::restart:
        si_reload_top_function(si_top<context_frame>());
        ctrl_leave_by_jump(si_top<context_frame>()->line); // the tracer may have moved it
        if (si_top<context_frame>()->line == 0) return leave_function(arrival::resumed);
        [[fallthrough]];
    case line_step::resume: exec.modes.entered_by_jump = ctrl_resumes_in_clause(); return next_line(arrival::resumed);
    case line_step::statement_done: break;
    }
    return finish_statement();
}

// The frames of the call are gone. On top is now what waited for it, and each kind is met in turn.
action si_return_to_caller(std::uint32_t flags) {
    const bool is_niladic = !(flags & header::right);
    // What the statement had read already, put aside before a call without arguments.
    if (is_niladic && si_top()->frame_class() == frame_kind::arguments) si_pop_arg_frame();
    // A shy result is dropped when nothing asks for it and no further segment follows, so it isn't
    // displayed.
    if (flags & header::shy && !exec.modes.result_expected && !exec_more_segments()) reg.result.release();
    const bool gives_function = !reg.work.empty();
    if (gives_function) return si_return_value();
    // The space of s.f, in which f was called.
    if (si_top()->is(entry::space)) ns_pop_space_frame();
    // After r←## the name r only holds a reference: see store_space. The result is the space itself.
    if (reg.result.is_pocket() && reg.result->whole_type() == space_ref::type_word)
        reg.result.share(ns_deref_space(reg.result.value));
    if (!is_niladic) return action::act_check_result; // which looks whether an operator waits
    exec.modes.current_single = 1;
    // s.f.g, which goes on behind its f.
    if (si_top()->is(entry::dotted)) return action::act_dotted_resume;
    // An operator, or another routine that called; or else the function, line or :Hold whose statement goes on.
    const si_frame* const top = si_top();
    // Frames of direct functions and of :Hold are of the same class but no routines that wait for
    // a result; the statement simply goes on above them.
    const bool routine_waits =
        top->frame_class() == frame_kind::other && !is_dfn(top) && top->entry_type() != entry::hold;
    return routine_waits ? action::act_check_result : action::act_value_ready;
}

// With a target it gives up the current statement and unwinds the stack to the first frame that
// can take the branch. An empty target leaves the stack alone.
action si_branch() {
    if (exec.modes.result_expected && !exec.modes.traced) err_signal(err::syntax);
    std::int64_t target = 0;
    if (!branch_target(target)) {
        // Even an empty branch is refused inside a direct function, unless its frame has the level
        // flag. The search ends at the nearest context, so direct functions further out don't
        // matter.
        for (si_frame* f = si_top(); f->frame_class() != frame_kind::context && f->frame_class() != frame_kind::bottom;
             f = f->below())
            if (is_dfn(f) && !(static_cast<dfn_frame*>(f)->flags & dfn_frame::level)) err_signal(err::syntax);
        return action::act_none;
    }
    // The trace is shown before the values of the abandoned statement are released.
    if (exec.modes.traced) io_show_trace_branch(target);
    reg.left.release();
    reg.right.release();
    pock_release(reg.function);
    for (;;) {
        si_frame* top = si_top();
        switch (top->frame_class()) {
        case frame_kind::bottom: return action::act_return_to_session;
        case frame_kind::statements: si_drop_top(); break;
        case frame_kind::context: {
            const auto f = static_cast<context_frame*>(top);
            if (top->entry_type() == entry::running) {
                go_to(target);
                return si_function_step(line_step::run_line);
            }
            if (top->entry_type() == entry::suspended) {
                top->set_entry_type(entry::running);
                // Code, names and space come back before go_to, which reads the count of lines
                // from reg.code.
                si_reload_top_function(f);
                si_restore_frame_space(f);
                go_to(target);
                evt_set_trap_room(false);
                // Resuming passes a stop on the target line, whereas a branch in a running
                // function, above, meets it.
                return si_function_step(line_step::resume);
            }
            if (top->entry_type() == entry::evaluated_input) return si_finish_evaluated_input();
            if (top->entry_type() == entry::none) return action::act_return_to_session;
            // Other contexts can't take the branch: they are popped, and the search goes on below.
            si_pop_function_frame();
            pock_release(reg.pending_function);
            break;
        }
        case frame_kind::other:
            if (is_dfn(top)) {
                auto f = static_cast<dfn_frame*>(top);
                if (!(f->flags & dfn_frame::level)) err_signal(err::syntax);
                f->flags &= ~dfn_frame::level;
                evt_set_trap_room(false);
                return dfn_restart_at_line(target);
            }
            if (top->entry_type() == entry::thread_base) err_signal(err::syntax);
            si_pop_other_frame();
            break;
        default: err_signal(err::syntax);
        }
    }
}

} // namespace zalvor
