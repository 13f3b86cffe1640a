// n f/: the operand stands between the items of every window of n. It is applied to whole arrays, a window's places one
// after the other: n-1 applications, however many windows there are.
#include "arrays/mixed.h"
#include "arrays/takedrop.h"
#include "core/parse.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "operators/reduce/fold.h"
#include "scalar/axis.h"
#include "scalar/scal.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <vector>

namespace zalvor {

namespace {

struct windows_frame : op_frame { // result: what the windows have come to; right: the items still to come
    held applied;                 // 9   f¨, or a scalar function itself
    word axis;                    // 10
    word backwards;               // 11  a negative n: every window is reduced from its beginning
    word windows;                 // 12
    word remaining;               // 13
    word result_expected;         // 14
    static constexpr unsigned held_words = 5;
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

// Whole numbers come and go without a trace: each sum follows from the one before.
template <class In, class Out> void slide(const axis_layout& l, word size, word windows) {
    const In* x = reg.right->data<In>();
    Out* out = reg.result->data<Out>();
    std::vector<std::int64_t> sums(l.step);
    for (word block = 0; block < l.blocks; ++block, x += l.items * l.step) {
        std::fill(sums.begin(), sums.end(), 0);
        for (word i = 0; i + 1 < size; ++i)
            for (word t = 0; t < l.step; ++t) sums[t] += x[i * l.step + t];
        for (word i = 0; i < windows; ++i)
            for (word t = 0; t < l.step; ++t) {
                const In* const first = x + i * l.step + t;
                *out++ = Out(sums[t] += first[(size - 1) * l.step]);
                sums[t] -= *first;
            }
    }
}

template <class In> void sum_windows(unsigned axis, word size) {
    const unsigned rank = reg.right->rank();
    const axis_layout l(reg.right.get(), axis);
    word shape[max_rank];
    std::copy_n(reg.right->shape(), rank, shape);
    const word windows = shape[axis] = l.items + 1 - size;
    const bool fits = size <= (word(1) << (8 * (4 - sizeof(In))));
    pock_new_shaped(reg.result, fits ? element_type::int32 : element_type::float64, rank, shape);
    if (fits)
        slide<In, std::int32_t>(l, size, windows);
    else
        slide<In, double>(l, size, windows);
}

// Two windows that overlap, or touch, have the extreme of the window that they make together.
void extreme_windows(unsigned function, unsigned axis, word size) {
    td_request part;
    part.axes = 1u << axis;
    for (word have = 1; have < size;) {
        const word step = std::min(have, size - have);
        part.amount[axis] = step;
        temp_entry all{pock_share(reg.right.value)};
        part.negative = part.axes;
        prim_take_drop_core(true, part, td_new_axes::never);
        reg.left.take(reg.result);
        reg.right.take(all);
        part.negative = 0;
        prim_take_drop_core(true, part, td_new_axes::never);
        reg.right.take(reg.result);
        static_cast<void>(scal_dyadic(function)); // plain data: no APL code runs
        reg.right.take(reg.result);
        have += step;
    }
    reg.left.release();
    reg.result.take(reg.right);
}

// Roads whose length doesn't grow with the window.
bool windows_fast(held operand, unsigned axis, word size) {
    const element_type type = reg.right->element();
    if (!reg.right->is_numeric() || type > element_type::float64 || reg.right->item_count() == 0) return false;
    const bool extreme = operand.bits == token::ceiling || operand.bits == token::floor;
    const bool logic = operand.bits == token::and_ || operand.bits == token::or_;
    if (extreme || (logic && type == element_type::boolean))
        return extreme_windows(unsigned(operand.bits), axis, size), true;
    if (operand.bits != token::plus || size == 2 || decimal_arithmetic()) return false;
    switch (type) {
    case element_type::boolean: pock_coerce_slot(reg.right, element_type::int8); [[fallthrough]];
    case element_type::int8: return sum_windows<std::int8_t>(axis, size), true;
    case element_type::int16: return sum_windows<std::int16_t>(axis, size), true;
    case element_type::int32: return sum_windows<std::int32_t>(axis, size), true;
    default: return false;
    }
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
    if (ns_is_reference(reg.right.value)) err_signal(err::rank);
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
    if (size <= length && windows_fast(operand, axis, size)) return action::act_none;
    temp_entry applied;
    if (operand.is_immediate() && scal_is_dyadic(unsigned(operand.bits))) {
        applied.value = operand;
    } else {
        code_cell* const each = op_new_code_cell(held::immediate(token::each));
        each->left = pock_share(reg.function.as<code_cell>()->left);
        applied.value = each;
    }
    const auto f = op_push_frame<windows_frame>(token);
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
