// ⍎ and ⎕ as a value: a line runs in a context of its own and hands its value back.
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "core/doors/bytecode.h"
#include "core/exec.h"
#include "core/functions/dfn.h"
#include "core/watch/timing.h"
#include "memory/values/acc.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "runtime/attention.h"
#include "session/io.h"
#include "spaces/space.h"

namespace zalvor {

namespace {

// `plain` is ⍎. 0(85⌶) and 1(85⌶) are `value_required` and `shy_value_required`: a line without a value is an error,
// and for the second one so is x←5, whose value is shy. `line_ended`: the line has run.
using enum execute_mode;

bool needs_value(execute_mode mode) { return mode == value_required || mode == shy_value_required; }

// The left argument names the space in which the line runs.
void enter_space() {
    if (reg.left.empty()) return;
    if (ns_is_space(reg.left.value)) {
        ns_switch_to_space(reg.left.value);
    } else {
        if (!reg.left->is_character()) err_signal(err::domain);
        for (const std::u16string& segment : ns_split_path(pock_to_u16(reg.left.get())))
            if (!ns_enter_segment(segment)) err_signal(err::value);
    }
    reg.left.release();
}

// ⍺(86⌶)⍵ runs the line in the scope that lies ⍺ levels out.
unsigned levels_argument() {
    const std::int32_t levels =
        pock_require_numeric_singleton(reg.left.value, 0, INT32_MAX, why::invalid_left_argument);
    reg.left.release();
    return levels;
}

action finish_execute() {
    auto f = si_top<context_frame>();
    const auto mode = execute_mode(f->line);
    if (f->parked.is_pocket()) dfn_swap_parked_frames(f);
    si_pop_function_frame();
    while (si_top()->frame_class() == frame_kind::locals) si_pop_localisation_frame();
    if (exec.returned) return si_finish_nested_value();
    ns_pop_space_frame();
    if (needs_value(mode) && reg.result.empty()) err_signal(err::no_result);
    return action::act_check_result;
}

} // namespace

action si_execute(execute_mode mode) {
    if (mode == line_ended) return finish_execute();
    if (si_timing_mode && mode == plain && reg.left.is_pocket() && reg.left->is_numeric()) return si_timed_execute();
    const bool must_attend = rt_attention.raised(); // which only a line serves
    if (mode == plain && reg.left.empty() && !must_attend && bc_try_execute()) return action::act_none;
    unsigned levels = 0;
    const bool in_outer_context = mode == outer_context;
    if (in_outer_context) {
        levels = levels_argument();
        mode = plain;
    }
    pock_require_array(reg.right);
    const bool empty = reg.right->item_count() == 0;
    if (!reg.right->is_character() && !(empty && reg.right->is_plain())) err_signal(err::domain);
    if (reg.right->rank() > 1) err_signal(err::rank);
    if (empty) {
        if (needs_value(mode)) err_signal(err::no_result);
        reg.left.release();
        reg.right.release();
        return action::act_check_result;
    }
    ns_push_space_frame();
    enter_space();
    si_push_function_frame(entry::execute);
    if (in_outer_context) dfn_park_frames(levels);
    si_top<context_frame>()->line = word(mode);
    if (needs_value(mode)) exec.modes.result_expected = mode == value_required ? result_demanded : 0;
    exec.modes.statement_value = exec.modes.result_expected;
    exec.modes.traced = 0;
    try {
        if (io_tokenise_input_line() != 0) err_signal(err::limit);
    } catch (...) { // the fault shows in the statement that holds the ⍎
        si_pop_function_frame();
        throw;
    }
    reg.right.release();
    pock_release(reg.function);
    token_pointer() = reg.code->data() + reg.code->item_count() - 1;
    return action::act_start_line;
}

action si_evaluated_input() {
    if (const si_frame* target = si_error_cut_target(); target != si_top()) {
        si_cut_back_on_error(); // a function that nobody may look into doesn't ask either
        err_signal(err::value);
    }
    pock_release(reg.pending_function);
    si_push_arg_frame();
    si_push_function_frame(entry::evaluated_input);
    exec.modes.statement_value = exec.modes.result_expected;
    return exec_immediate_loop();
}

action si_finish_evaluated_input() {
    si_restore_frame_space(si_top<context_frame>());
    si_pop_function_frame();
    si_pop_arg_frame();
    if (exec.returned) return si_finish_nested_value();
    if (exec.modes.result_expected && reg.result.empty()) err_signal(err::value);
    exec.modes.current_single = 1;
    return action::act_value_ready;
}

} // namespace zalvor
