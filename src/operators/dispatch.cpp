// Who starts and resumes each operator: the way into a derived function, and back when an operand has run.
#include "operators/op.h"

#include "classes/oo_ctors.h"
#include "classes/oo_props.h"
#include "codes/handlers.h"
#include "core/assign.h"
#include "core/cells/futures.h"
#include "core/cells/isolates.h"
#include "core/doors/bytecode.h"
#include "core/doors/detour.h"
#include "core/doors/dfn_compile.h"
#include "core/doors/triggers.h"
#include "core/functions/dfn.h"
#include "core/parse.h"
#include "core/safepoint.h"
#include "core/threads/lifetime.h"
#include "operators/train.h"
#include "operators/variant.h"
#include "spaces/doors/screen_doors.h"
#include "spaces/space.h"

#include <utility>

namespace zalvor {

namespace {

constexpr unsigned operator_call = 5; // frame: a defined operator runs

// Fills the places of op_table whose token has no row in rows().
action not_built() { err_signal(err::nonce); }

// Tells whether a primitive can be applied as f[k]. Some take an axis with one argument or two, ⊃
// with one, and table, squad, nest and the scalar dyadic functions with two. Tilde lies among the
// scalar tokens but is left out.
constexpr bool takes_axis(unsigned function, bool dyadic) {
    switch (function) {
    case token::comma:
    case token::up:
    case token::down:
    case token::reverse:
    case token::reverse_first:
    case token::enclose:
    case token::slash:
    case token::slash_first:
    case token::backslash:
    case token::backslash_first: return true;
    case token::disclose: return !dyadic;
    case token::table:
    case token::squad:
    case token::nest: return dyadic;
    default: return dyadic && function >= token::plus && function <= token::not_equal && function != token::tilde;
    }
}

// The function held in a cell takes the cell's place in the function register.
void unwrap_function() {
    auto cell = reg.function.as<code_cell>();
    // With a count of 1 the register is the cell's sole holder, so the inner function can be moved
    // out. Otherwise others still use the cell and the function is shared. Either way it is held
    // before the cell is released.
    held inner = cell->count == 1 ? std::exchange(cell->left, held{}) : pock_share(cell->left);
    std::swap(reg.function, inner);
    pock_release(inner);
}

action apply_wrapped() {
    unwrap_function();
    return exec_apply_function(false);
}

// An array of spaces becomes an array of functions, and a function that is already in its space
// runs without a frame. In the remaining case the frame is pushed before the place changes, so
// that popping it here or in leave_space can undo the change.
action start_in_space() {
    const held space = reg.function.as<code_cell>()->right;
    if (space->is_array()) {
        op_function_in_each_space();
        return op_fn_array_start();
    }
    if (space == ns_current_place()) return apply_wrapped();
    ns_push_space_frame();
    // The space is read from the cell, so this has to come before unwrap_function, which may free
    // the cell.
    ns_enter_place(reg.function.as<code_cell>()->right);
    unwrap_function();
    PASS_ON(exec_apply_function(false));
    ns_pop_space_frame();
    return action::act_none;
}

// Does what the tail of start_in_space does, for an operand that didn't finish within that call.
action leave_space() {
    ns_pop_space_frame();
    return action::act_none;
}

// Ends f[k] both when the function finishes at once and when it is resumed later. The axis must
// leave its register, since start_with_axis takes a filled one for a second axis and signals an
// error.
action forget_axis() {
    reg.axis.release();
    si_drop_top();
    return action::act_none;
}

// f[k]: the axis goes into its register, the function is applied as it is.
action start_with_axis() {
    if (!reg.axis.empty()) err_signal(err::syntax);
    // Shared now, while the cell still holds the axis; unwrap_function below gives the cell up.
    reg.axis.share(reg.function.as<code_cell>()->right);
    const held inner = exec_unwrapped(reg.function.as<code_cell>()->left);
    if (inner.is_pocket()) {
        // Of the derived functions, those with a slash or backslash code and no right operand take
        // an axis. Primitives are judged by takes_axis, which needs to know whether there is a
        // left argument.
        const bool reduction = inner->kind() == pocket_class::code_cell && inner.as<code_cell>()->right.empty() &&
                               inner.as<code_cell>()->code.bits - token::slash < 4; // f/ f⌿ f\ or f⍀
        if (!reduction) err_signal(err::syntax);
    } else if (!takes_axis(unsigned(inner.bits), !reg.left.empty())) {
        err_signal(err::syntax);
    }
    unwrap_function();
    // The frame comes after the checks, so a refused axis leaves none behind. Its type is the
    // token that op_dispatch_derived looks up to find forget_axis.
    pock_push_frame<slots_frame>(token::open_bracket);
    PASS_ON(exec_apply_function(false));
    return forget_axis();
}

// What the thread's last statement has caused runs before it ends.
action end_thread() {
    // The thread is finished once no deferred work sends control elsewhere; PASS_ON leaves this
    // function in that case.
    if (rt_attention.deferred) PASS_ON(exec_run_deferred(action::act_resume_operator));
    return thr_run_and_finish();
}

// Pairs what starts an operator with what goes on when its operand has run. The second is called
// for a frame whose type is the operator's token, so an operator with nullptr there must not leave
// such a frame on the stack. A product shares the resumption of each, and so has to leave a frame
// that op_each_resume can read.
constexpr op_table_row rows(unsigned token) {
    switch (token) {
    case token::each: return {op_each_start, op_each_resume};
    case token::assign: return {op_modified_assign, op_modified_assign_resume};
    case token::power_operator: return {op_power_start, op_power_resume};
    case token::product_dot: return {op_product_start, op_each_resume};
    case token::slash: return {op_reduce_last, op_reduce_resume};
    case token::slash_first: return {op_reduce_first, op_reduce_resume};
    case token::backslash: return {op_scan_last, op_fold_resume};
    case token::backslash_first: return {op_scan_first, op_fold_resume};
    case token::at: return {op_at, op_at_resume};
    case token::stencil: return {stencil_op, stencil_resume};
    case token::key: return {op_key, nullptr};
    case token::open_bracket: return {start_with_axis, forget_axis};
    case token::jot: return {op_jot_start, op_jot_resume};
    case cell_code::in_space: return {start_in_space, leave_space};
    case token::spawn: return {thr_spawn, end_thread};
    case token::commute: return {op_commute, nullptr};
    case token::ibeam: return {ibeam_dispatch, nullptr};
    case token::over: return {op_over_start, op_over_continue};
    case cell_code::function_array: return {op_fn_array_start, op_fn_array_resume};
    case token::rank_operator: return {op_rank_atop_start, op_rank_atop_resume};
    default: return {not_built, not_built};
    }
}

// Once: an operator that can't be compiled is marked as if it had been.
void compile_for_operands() {
    // Compiles the body of a direct operator for the classes of its present operands, where
    // whatever is not a function counts as a variable. It reads them from the cell in
    // reg.function, so it must run before op_unpack_direct_operator.
    const auto cell = reg.function.as<code_cell>();
    const temp_entry direct{pock_share(cell->code)};
    const auto frame = [&] { return direct.value.as<dfn_frame>(); };
    // Nothing is done for a body that has bytecode or a link already, or that carries either of
    // the two flags.
    if (frame()->bytecode || frame()->link || frame()->flags & (dfn_frame::has_stops | dfn_frame::left_is_function))
        return;
    const auto class_of = [](held operand) {
        return exec_is_function(operand) ? name_class::function : name_class::variable;
    };
    dfn_compile(direct, {class_of(cell->left), class_of(cell->right)});
    // The test above looks at this flag, so the next application returns there and doesn't try to
    // compile again.
    if (frame()->bytecode.empty()) frame()->flags |= dfn_frame::left_is_function;
}

// The operands lie in registers 5 and 6, from where the call binds them.
action apply_defined_operator() {
    // The definition decides the way: a code cell is an array of operators, a direct operator is
    // unpacked into registers, and another defined function is entered through si_function_step.
    // Anything else is a syntax error.
    const held definition = reg.function.as<code_cell>()->code;
    if (definition->kind() == pocket_class::code_cell) return op_operator_array_start();
    const bool direct = is_dfn(definition);
    if (!direct && definition->kind() != pocket_class::function) err_signal(err::syntax);
    if (!direct) {
        slots_frame& frame = *pock_push_frame<holding_frame>(operator_call);
        // The frame takes over the derived function, which keeps the operands alive while the
        // operator runs, and the register gets the bare definition. op_dispatch_derived drops the
        // frame when the operator has ended.
        frame[0] = std::exchange(reg.function, held{});
        reg.function = pock_share(frame[0].as<code_cell>()->code);
        return si_function_step(line_step::call);
    }
    if (bc_compiles_when(bc_automatic::operator_applied)) compile_for_operands();
    op_unpack_direct_operator();
    return dfn_call_operator();
}

} // namespace

// Filled at compile time and indexed by the token less op_first_token. There is no check on the
// index, so callers test both bounds first, as the two functions below do.
constinit const std::array<op_table_row, op_last_token - op_first_token + 1> op_table = [] {
    std::array<op_table_row, op_last_token - op_first_token + 1> table{};
    for (unsigned token = op_first_token; token <= op_last_token; ++token) table[token - op_first_token] = rows(token);
    return table;
}();

// The order of the tests matters. A train is known by a flag of its cell, whatever its code says,
// so it comes first. A code that is a pocket is a defined operator; the remaining codes are plain
// numbers, looked up in op_table if they lie in its range and in the switch if not.
action op_apply_derived(held code) {
    const held function = reg.function;
    if (function.is(pocket_class::code_cell) && function->type & code_cell::train) return op_train_start();
    if (code.is_pocket()) return apply_defined_operator();
    if (code.bits >= op_first_token && code.bits <= op_last_token) return op_table[code.bits - op_first_token].start();
    switch (code.bits) {
    case cell_code::wrapped:
    case cell_code::operand: return apply_wrapped();
    case cell_code::quad_replace:
    case cell_code::quad_search: return op_sysop_search_start();
    case cell_code::quad_opt:
    case cell_code::quad_variant: return op_variant_sysop_start();
    default: err_signal(err::nonce);
    }
}

// Goes by the type of the top frame, which for operators is the token itself and so leads to the
// same row of op_table that started them.
action op_dispatch_derived() {
    const unsigned kind = si_top()->entry_type();
    if (kind >= op_first_token && kind <= op_last_token) return op_table[kind - op_first_token].resume();
    switch (kind) {
    case operator_call:
    case cell_code::quad_opt:
    case cell_code::quad_variant:
    // These frames have no work left: they are dropped, and the value stays where the callee put
    // it.
    case entry::builtin_boundary: si_drop_top(); return action::act_none;
    case entry::space: ns_pop_space_frame(); return action::act_none;
    case cell_code::quad_replace:
    case cell_code::quad_search: return op_sysop_search_resume();
    case op_train_entry: return op_train_resume();
    case op_selective_each_entry: return op_selective_each_resume();
    case entry::strand_assignment: return idx_resume_strand();
    case entry::compiled: return bc_resume();
    case entry::dq:
    case entry::nq:
    case screen_read_entry: return evt_callback_returned();
    case entry::detour: return exec_end_detour();
    case entry::constructor: return oo_finish_construction();
    case entry::base_constructor: return oo_base_constructor_step();
    case entry::keyed_get:
    case entry::element_get:
    case entry::elements_get:
    case entry::element_set:
    case entry::property_shape:
    case entry::property_staging: return oo_property_resume();
    case entry::destructor: return oo_resume_destructors();
    case entry::trigger: return trig_run_next();
    case iso_query_entry: return iso_query_answered();
    case iso_staging_entry: return iso_value_staged();
    case entry::call_in:
    // The frame stays on the stack here and the loop is left, so dropping it falls to whoever
    // entered the loop.
    case entry::reentry: return action::act_leave_loop;
    default: err_signal(err::nonce);
    }
}

} // namespace zalvor
