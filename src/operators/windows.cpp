// n f/: the operand stands between the items of every window of n. It is applied to whole arrays, a window's places one
// after the other: n-1 applications, however many windows there are.
#include "arrays/axis.h"
#include "arrays/mixed.h"
#include "arrays/takedrop.h"
#include "core/reduce.h"
#include "memory/squeeze.h"
#include "operators/fold.h"
#include "scalar/scal.h"
#include "spaces/space.h"

#include <algorithm>

namespace zalvor {

namespace {

struct windows_frame : op_frame { // result: what the windows have come to; right: the items still to come
    held applied;                 // 9   f¨, or a scalar function itself
    word axis;                    // 10
    word backwards;               // 11  a negative n: every window is reduced from its beginning
    word windows;                 // 12
    word remaining;               // 13
    word result_expected;         // 14
};
windows_frame* frame() { return si_top<windows_frame>(); }

void take_or_drop(bool drop, word amount) {
    const windows_frame* f = frame();
    td_request request;
    request.axes = 1u << f->axis;
    if (!f->backwards) request.negative = request.axes;
    request.amount[f->axis] = amount;
    prim_take_drop_core(drop, request, td_new_axes::never);
}

action windows_loop(bool operand_done) {
    for (;; operand_done = true) {
        if (operand_done) frame()->result = reg.result.give();
        if (--frame()->remaining == 0) break;
        reg.right.take(frame()->right);
        take_or_drop(true, 1);
        reg.right.take(reg.result);
        frame()->right = pock_share(reg.right.value);
        take_or_drop(false, frame()->windows);
        reg.left.take(reg.result);
        reg.right.take(frame()->result);
        reg.function = pock_share(frame()->applied);
        exec.modes.result_expected = frame()->remaining != 1 || frame()->result_expected;
        PASS_ON(exec_apply_function(false));
    }
    reg.result.take(frame()->result);
    exec.modes.result_expected = std::uint8_t(frame()->result_expected);
    si_drop_top();
    return action::act_none;
}

// 0 f/: between any two items, and at both ends, the identity.
action empty_windows(held operand, unsigned axis) {
    const unsigned rank = reg.right->rank();
    word shape[max_rank];
    std::copy_n(reg.right->shape(), rank, shape);
    ++shape[axis];
    temp_entry identity{op_identity_like(operand)};
    prim_enclose_in_slot(identity);
    reg.right.take(identity);
    prim_reshape_to(rank, shape);
    return action::act_none;
}

} // namespace

action op_windows(unsigned token) {
    pock_require_array(reg.left);
    if (reg.left->item_count() != 1) err_signal(err::length);
    const std::int64_t n = pock_ints(reg.left)[0];
    if (ns_is_space(reg.right.value)) err_signal(err::rank);
    pock_require_array(reg.right);
    const unsigned axis = prim_axis_single(reg.right->rank(), token == token::slash);
    if (reg.right->rank() == 0) err_signal(err::rank);
    pock_squeeze_slot(reg.right);
    const held operand = exec_unwrapped(reg.function.as<code_cell>()->left);
    if (n == 1) {
        reg.result.take(reg.right);
        return action::act_none;
    }
    if (n == 0) return empty_windows(operand, axis);
    const word size = n < 0 ? -word(n) : word(n), length = reg.right->shape()[axis];
    if (size > length + 1) err_signal(err::length);

    reg.left.release();
    temp_entry applied;
    if (operand.is_immediate() && scal_is_dyadic(unsigned(operand.bits))) {
        applied.value = operand;
    } else {
        code_cell* const each = op_new_code_cell(held::immediate(token::each));
        each->left = pock_share(reg.function.as<code_cell>()->left);
        applied.value = each;
    }
    const unsigned words = sizeof(windows_frame) / 8;
    op_push_frame(token, words, 5);
    windows_frame* const f = frame();
    f->applied = applied.give();
    f->axis = axis;
    f->backwards = n < 0;
    f->windows = length + 1 - size;
    f->remaining = size;
    f->result_expected = exec.modes.result_expected;
    reg.right.share(f->right);
    take_or_drop(false, f->windows);
    return windows_loop(true);
}

action op_windows_resume() { return windows_loop(true); }

} // namespace zalvor
