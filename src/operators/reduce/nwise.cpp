// n f/: the operand stands between the items of every window of n. It is applied to whole arrays, a window's places one
// after the other: n-1 applications, however many windows there are.
#include "arrays/cat.h"
#include "arrays/mixed.h"
#include "arrays/takedrop.h"
#include "core/parse.h"
#include "kernels/kern_table.h"
#include "memory/heap/long_work.h"
#include "memory/values/number_types.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "numeric/fphelp.h"
#include "operators/reduce/fold.h"
#include "operators/reduce/join.h"
#include "scalar/axis.h"
#include "scalar/scal.h"
#include "scalar/scalrows.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <numeric>
#include <vector>

namespace zalvor {

namespace {

using enum element_type;

struct nwise_frame : op_frame { // result: what the windows have come to; right: the argument
    held applied;               // 9   f¨, or a scalar function itself
    word axis;                  // 10
    word backwards;             // 11  a negative n: every window is reduced from its beginning
    word windows;               // 12
    word remaining;             // 13
    word result_expected;       // 14
    static constexpr unsigned held_words = 5;
};
nwise_frame* frame() { return si_top<nwise_frame>(); }

// Of every window the item that comes next.
void next_items() {
    const nwise_frame* const f = frame();
    const word size = f->right->shape()[f->axis] + 1 - f->windows;
    reg.right.share(f->right);
    prim_slice(unsigned(f->axis), f->backwards ? size - f->remaining : f->remaining - 1, f->windows);
}

action windows_loop(bool operand_done) {
    for (;; operand_done = true) {
        if (operand_done) frame()->result = reg.result.give();
        if (--frame()->remaining == 0) break;
        next_items();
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

// A result like the right argument, with so many items along the axis.
std::uint8_t* new_result(element_type type, unsigned axis, word windows) {
    word shape[max_rank];
    std::copy_n(reg.right->shape(), reg.right->rank(), shape);
    shape[axis] = windows;
    return pock_new_shaped(reg.result, type, reg.right->rank(), shape)->data();
}

// Whole numbers come and go without a trace: each sum follows from the one before. False when one does not fit.
template <class In, class Out> bool slide(element_type result, unsigned axis, word size) {
    const axis_layout l(reg.right.get(), axis);
    const word windows = l.items + 1 - size;
    Out* out = reinterpret_cast<Out*>(new_result(result, axis, windows));
    const In* x = reg.right->data<In>();
    bool fits = true;
    const auto next = [&](std::int64_t& sum, const In* first) {
        const std::int64_t whole = sum + first[(size - 1) * l.step];
        if constexpr (std::is_integral_v<Out>) fits &= whole == Out(whole);
        *out++ = Out(whole);
        sum = whole - *first;
    };
    std::vector<std::int64_t> sums(l.step == 1 ? 0 : l.step);
    for (word block = 0; block < l.blocks; ++block, x += l.items * l.step) {
        if (l.step == 1) {
            std::int64_t sum = std::accumulate(x, x + size - 1, std::int64_t(0));
            for (word i = 0; i < windows; ++i) next(sum, x + i);
            continue;
        }
        std::fill(sums.begin(), sums.end(), 0);
        for (word i = 0; i + 1 < size; ++i)
            for (word t = 0; t < l.step; ++t) sums[t] += x[i * l.step + t];
        for (word i = 0; i < windows; ++i)
            for (word t = 0; t < l.step; ++t) next(sums[t], x + i * l.step + t);
    }
    return fits;
}

template <class In> bool sum_windows(unsigned axis, word size) {
    if (slide<In, std::int32_t>(int32, axis, size)) return true;
    reg.result.release();
    return !decimal_arithmetic() && slide<In, double>(float64, axis, size);
}

// Each window as the difference of two running sums. These are rounded, so only with op_reduce_shortcut_flag.
void running_sums(unsigned axis, word size) {
    const word windows = reg.right->shape()[axis] + 1 - size;
    op_scan_plus(axis);
    reg.right.take(reg.result);
    reg.left.set(pock_bool_zero());
    prim_catenate_axis(axis, false);
    reg.right.take(reg.result);
    prim_slice(axis, size, windows);
    reg.left.take(reg.result);
    prim_slice(axis, 0, windows);
    reg.right.take(reg.result);
    static_cast<void>(scal_dyadic(token::minus)); // plain data: no APL code runs
}

// The right register holds the results for windows of some size. Each of them but the last `distance` meets the item of
// `later` that lies `offset` further on.
void widen_windows(unsigned function, unsigned axis, word distance, const slot& later, word offset) {
    const temp_entry kept{pock_share(later.value)};
    const word windows = reg.right->shape()[axis] - distance;
    prim_slice(axis, 0, windows);
    reg.left.take(reg.result);
    reg.right.share(kept.value);
    prim_slice(axis, offset, windows);
    reg.right.take(reg.result);
    static_cast<void>(scal_dyadic(function)); // plain data: no APL code runs
    reg.left.release();
    reg.right.take(reg.result);
}

// Two windows that overlap, or touch, have the extreme of the window that they make together.
void op_nwise_minmax(unsigned function, unsigned axis, word size) {
    for (word have = 1; have < size;) {
        const word step = std::min(have, size - have);
        widen_windows(function, axis, step, reg.right, step);
        have += step;
    }
    reg.result.take(reg.right);
}

// For parities they must not overlap: windows double, and grow by one item, as the bits of their size say.
void parity_windows(unsigned function, unsigned axis, word size) {
    const temp_entry items{pock_share(reg.right.value)};
    for (unsigned bit = unsigned(std::bit_width(size)) - 1; bit-- != 0;) {
        const word have = size >> (bit + 1);
        widen_windows(function, axis, have, reg.right, have);
        if (size >> bit & 1) widen_windows(function, axis, 1, items, 2 * have);
    }
    reg.result.take(reg.right);
}

// 2 f/ along the first axis: the kernel reads both its operands from the argument.
bool op_pairwise_fast(unsigned function, unsigned axis, bool backwards) {
    using namespace kernels;
    const axis_layout l(reg.right.get(), axis);
    const element_type type = reg.right->element();
    const word count = (l.items - 1) * l.step, bytes = info_of(type).bytes;
    const bool equality = function == token::equal || function == token::not_equal;
    const bool numbers = type >= int8 && (type < float64 || (type == float64 && !decimal_arithmetic()));
    if (l.blocks != 1 || count < 2 || !(numbers || (equality && is_character(type)))) return false;
    // Rows of the tables begin with boolean, columns with int8: [column + 1][column] is for two arrays of one type.
    const unsigned column = unsigned(std::countr_zero(bytes));
    const auto run = [&](auto kernel, element_type result, auto... more) {
        std::uint8_t* const out = new_result(result, axis, l.items - 1);
        const std::uint8_t *const earlier = reg.right->data(), *const later = earlier + l.step * bytes;
        return kernel(out, backwards ? later : earlier, backwards ? earlier : later, count, more...);
    };
    if (function >= token::less && function <= token::not_equal) {
        run(kern_table.compare[function - token::less][column + 1][column], boolean, quad_ct());
        return true;
    }
    arith_op op;
    switch (function) {
    case token::plus: op = op_plus; break;
    case token::minus: op = op_minus; break;
    case token::times: op = op_times; break;
    default: return false;
    }
    scal_take_fp_exceptions();
    if (!run(kern_table.direct[op][column + 1][column], type)) {
        reg.result.release();
        if (type == int32 && decimal_arithmetic()) return false;
        // The next type is the wider one, and behind int32 comes float64. Floats always fit, so they never come here.
        return run(kern_table.direct_widen[op][column + 1][column], element_type(unsigned(type) + 1));
    }
    if (type == float64 && scal_take_fp_exceptions()) err_signal(err::domain);
    return true;
}

// 2 f/ for complex numbers. Sums and differences are those of their parts; the rest has rows that read them in
// place.
bool op_pairwise_complex(unsigned function, unsigned axis, bool backwards) {
    using namespace kernels;
    const axis_layout l(reg.right.get(), axis);
    const word count = (l.items - 1) * l.step;
    const bool by_parts = function == token::plus || function == token::minus;
    const bool by_row = function == token::times || function == token::equal || function == token::not_equal;
    if (l.blocks != 1 || count < 2 || reg.right->element() != cmpx || !(by_parts || by_row)) return false;
    const scal_mode mode = scal_mode_in_force();
    const scal_row& row = *scal_find_row(function, cmpx, cmpx, mode.decimal);
    std::uint8_t* const out = new_result(row.result, axis, l.items - 1);
    const complex_value *const earlier = reg.right->data<complex_value>(), *const later = earlier + l.step;
    const complex_value *const left = backwards ? later : earlier, *const right = backwards ? earlier : later;
    scal_take_fp_exceptions();
    constexpr unsigned floats = kernel_row(float64);
    if (by_parts)
        kern_table.direct[function == token::plus ? op_plus : op_minus][floats + 1][floats](out, left, right,
                                                                                            2 * count);
    else
        row.run({out, left, right, count, false, false, mode});
    scal_check_exceptions(row);
    return true;
}

// Sums along the first axis gather in the result, place by place, in runs that stay in the cache. False when they
// outgrow the argument's type.
bool sums_in_place(unsigned axis, word size, bool backwards) {
    const axis_layout l(reg.right.get(), axis);
    const element_type type = reg.right->element();
    if (l.blocks != 1 || size < 2 || type == boolean || (type == float64 && decimal_arithmetic())) return false;
    const word windows = l.items + 1 - size, bytes = info_of(type).bytes;
    const bool complex = type == cmpx; // pairs of floats
    const unsigned column = kernel_row(complex ? float64 : type);
    const kernels::arith_kernel add = kernels::kern_table.direct[kernels::op_plus][column + 1][column];
    std::uint8_t* const out = new_result(type, axis, windows);
    const auto place = [&](word k) { return reg.right->data() + (backwards ? k : size - 1 - k) * l.step * bytes; };
    scal_take_fp_exceptions();
    constexpr word run = 2048;
    for (word first = 0, end = windows * l.step; first < end; first += run) {
        const word n = std::min(run, end - first), at = first * bytes;
        for (word k = 1; k < size; ++k) {
            ws_work_on();
            if (!add(out + at, place(k) + at, k == 1 ? place(0) + at : out + at, n << complex)) {
                reg.result.release();
                return false;
            }
        }
    }
    if (type >= float64 && scal_take_fp_exceptions()) err_signal(err::domain);
    return true;
}

// Roads that need no application for each place of the window.
bool windows_fast(unsigned function, unsigned axis, word size, bool backwards) {
    if (!reg.right->is_plain() || reg.right->item_count() == 0) return false;
    if (function == token::comma || function == token::table) {
        op_join_windows(axis, size, backwards);
        return true;
    }
    if (size == 2 && (op_pairwise_fast(function, axis, backwards) || op_pairwise_complex(function, axis, backwards)))
        return true;
    const element_type type = reg.right->element();
    if (!reg.right->is_numeric()) return false;
    if (function == token::plus && type >= float64 && op_reduce_shortcut_flag) {
        running_sums(axis, size);
        return true;
    }
    // Whole numbers are added by a sliding window if it has `worth_sliding` items or more, or the argument has `few` or
    // less; else array by array.
    constexpr word worth_sliding = 4, few = 512;
    const bool slides = type < float64 && (size >= worth_sliding || reg.right->item_count() <= few);
    const bool as_arrays = function == token::plus && !slides;
    if (type == cmpx && as_arrays) return sums_in_place(axis, size, backwards);
    if (type > float64) return false;
    const bool extreme = function == token::ceiling || function == token::floor;
    const bool logic = function == token::and_ || function == token::or_;
    const bool parity = function == token::equal || function == token::not_equal;
    if (extreme || (logic && type == boolean)) {
        op_nwise_minmax(function, axis, size);
        return true;
    }
    if (parity && type == boolean) {
        parity_windows(function, axis, size);
        return true;
    }
    if (function != token::plus) return false;
    if (as_arrays) return sums_in_place(axis, size, backwards);
    switch (type) {
    case boolean: pock_coerce_slot(reg.right, int8); [[fallthrough]];
    case int8: return sum_windows<std::int8_t>(axis, size);
    case int16: return sum_windows<std::int16_t>(axis, size);
    case int32: return sum_windows<std::int32_t>(axis, size);
    default: return false;
    }
}

// 0 f/: between any two items, and at both ends, the identity.
action empty_windows(held operand, unsigned axis) {
    const unsigned rank = reg.right->rank();
    word shape[max_rank];
    std::copy_n(reg.right->shape(), rank, shape);
    ++shape[axis];
    temp_entry identity{op_reduce_identity(operand)};
    prim_enclose_in_slot(identity);
    reg.right.take(identity);
    prim_reshape_to(rank, shape);
    return action::act_none;
}

} // namespace

action op_nwise_reduce(unsigned token) {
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
    if (op_lift_space_along(axis)) return exec_apply_function(false); // 2 s.+/v runs as a whole in s

    reg.left.release();
    if (size <= length && operand.is_immediate() && windows_fast(unsigned(operand.bits), axis, size, n < 0))
        return action::act_none;
    const bool scalar = operand.is_immediate() && scal_is_dyadic(unsigned(operand.bits));
    temp_entry applied{scalar ? operand : op_each_of(reg.function.as<code_cell>()->left)};
    const auto f = op_push_frame<nwise_frame>(token);
    f->applied = applied.give();
    f->axis = axis;
    f->backwards = n < 0;
    f->windows = length + 1 - size;
    f->remaining = size;
    f->result_expected = exec.modes.result_expected;
    next_items();
    return windows_loop(true);
}

// For bytecode, which does 2 f/ as f¨: the argument registers get all items but the last, and all but the first.
void op_neighbours_begin(unsigned axis) {
    const bool backwards = pock_ints(reg.left)[0] < 0;
    const word pairs = reg.right->shape()[axis] - 1;
    const temp_entry items{pock_share(reg.right.value)};
    prim_slice(axis, backwards, pairs);
    reg.left.take(reg.result);
    reg.right.share(items.value);
    prim_slice(axis, !backwards, pairs);
    reg.right.take(reg.result);
}

// When the token executor goes on with such an f¨: this frame of 2 f/ waits for the result.
void op_neighbours_go_on(unsigned token) {
    const auto f = pock_push_frame<nwise_frame>(token);
    f->remaining = 1;
    f->result_expected = exec.modes.result_expected;
}

action op_nwise_resume() { return windows_loop(true); }

} // namespace zalvor
