// f\ and f⍀: every beginning of the axis, reduced.
#include "arrays/transpose.h"
#include "core/parse.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "numeric/fphelp.h"
#include "operators/reduce/bits.h"
#include "operators/reduce/fold.h"
#include "scalar/axis.h"
#include "scalar/scalrows.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cmath>

namespace zalvor {

namespace {

using enum element_type;

struct plus {
    template <class A> static A apply(A so_far, A x, word) { return so_far + x; }
};
struct alternating_plus { // x0-(x1-(x2-...)) without its parentheses
    template <class A> static A apply(A so_far, A x, word i) { return i & 1 ? so_far - x : so_far + x; }
};
struct times {
    template <class A> static A apply(A so_far, A x, word) { return so_far * x; }
};
struct larger {
    template <class A> static A apply(A so_far, A x, word) { return so_far > x ? so_far : x; }
};
struct smaller {
    template <class A> static A apply(A so_far, A x, word) { return so_far < x ? so_far : x; }
};

// False when a result does not fit. A float result that is not finite stays so to the end of the axis.
template <class Op, class Out, class In> bool run(const axis_layout& l) {
    using wide = std::conditional_t<std::is_integral_v<Out>, std::int64_t, double>;
    const In* x = reg.right->data<In>();
    Out* out = reg.result->data<Out>();
    bool fits = true;
    const auto combine = [&fits](wide so_far, In item, word i) {
        const wide r = Op::template apply<wide>(so_far, item, i);
        if constexpr (std::is_integral_v<Out>) fits &= r == Out(r);
        return Out(r);
    };
    for (word block = 0; block < l.blocks && fits; ++block, x += l.items * l.step, out += l.items * l.step) {
        if (l.step == 1) {
            Out so_far = out[0] = Out(x[0]);
            for (word i = 1; i < l.items; ++i) out[i] = so_far = combine(so_far, x[i], i);
        } else {
            std::copy_n(x, l.step, out);
            for (word i = 1, at = l.step; i < l.items; ++i)
                for (word t = 0; t < l.step; ++t, ++at) out[at] = combine(out[at - l.step], x[at], i);
        }
        if constexpr (!std::is_integral_v<Out>) {
            const Out* const last = out + (l.items - 1) * l.step;
            if (!std::all_of(last, last + l.step, [](double r) { return std::isfinite(r); })) err_signal(err::domain);
        }
    }
    return fits;
}

template <class Op, class Out> bool run_from(element_type result, const axis_layout& l) {
    pock_new_like(reg.result, result, reg.right);
    switch (reg.right->element()) {
    case int8: return run<Op, Out, std::int8_t>(l);
    case int16: return run<Op, Out, std::int16_t>(l);
    case int32: return run<Op, Out, std::int32_t>(l);
    default: return run<Op, Out, double>(l);
    }
}

template <class Op> bool count_bits(const axis_layout& l) {
    pock_coerce_slot(reg.right, int8);
    if (l.items <= INT8_MAX) return run_from<Op, std::int8_t>(int8, l);
    if (l.items <= INT16_MAX) return run_from<Op, std::int16_t>(int16, l);
    return run_from<Op, std::int32_t>(int32, l);
}

template <class Op> bool sums(const axis_layout& l) {
    if (reg.right->element() != float64) {
        if (run_from<Op, std::int32_t>(int32, l)) return true;
        if (decimal_arithmetic()) return false;
    }
    return run_from<Op, double>(float64, l);
}

template <class Op> bool extremes(const axis_layout& l) {
    switch (reg.right->element()) {
    case int8: return run_from<Op, std::int8_t>(int8, l);
    case int16: return run_from<Op, std::int16_t>(int16, l);
    case int32: return run_from<Op, std::int32_t>(int32, l);
    default: return run_from<Op, double>(float64, l);
    }
}

bool scan_numbers(held operand, const axis_layout& l) {
    if (!operand.is_immediate()) return false;
    const element_type type = reg.right->element();
    if (type < int8 || type > float64 || (type == float64 && decimal_arithmetic())) return false;
    switch (operand.bits) {
    case token::plus: return sums<plus>(l);
    case token::minus: return type != float64 && sums<alternating_plus>(l);
    case token::times: return !decimal_arithmetic() && run_from<times, double>(float64, l);
    case token::ceiling: return extremes<larger>(l);
    case token::floor: return extremes<smaller>(l);
    default: return false;
    }
}

// Calls scan_rows(rows) with the axis in the last place.
template <class Body> void along_last_axis(const axis_layout& l, unsigned axis, Body scan_rows) {
    if (l.step != 1) {
        prim_move_axes_last(axis, 1);
        reg.right.take(reg.result);
    }
    scan_rows(l.blocks * l.step);
    if (l.step == 1) return;
    reg.right.take(reg.result);
    prim_move_last_axis_to(axis);
}

bool scan_bits(held operand, const axis_layout& l, unsigned axis) {
    if (!operand.is_immediate()) return false;
    if (operand.bits == token::plus) return count_bits<plus>(l);
    if (operand.bits == token::minus) return count_bits<alternating_plus>(l);
    const unsigned truth = op_truth_table(unsigned(operand.bits));
    if (truth == 0) return false;
    along_last_axis(l, axis, [&](word rows) {
        pock_new_like(reg.result, boolean, reg.right);
        bit_fold(truth).scan(reg.result->data(), reg.right->data(), rows, l.items);
    });
    return true;
}

// The definition for real numbers: an item stands before all that has come after it, so it meets them at once.
bool scan_by_definition(held operand, const axis_layout& l, unsigned axis) {
    if (!operand.is_immediate() || !scal_is_dyadic(unsigned(operand.bits)) || !reg.right->is_numeric() ||
        reg.right->element() > float64 || decimal_arithmetic())
        return false;
    const scal_row* row = scal_find_row(unsigned(operand.bits), float64, float64, false);
    if (!row || row->argument != float64 || row->result != float64) return false;
    if (reg.right->element() != float64) pock_coerce_slot(reg.right, float64);
    const scal_mode mode = scal_mode_in_force();
    temp_entry argument{pock_share(reg.right.value)};
    bool fits = true;
    scal_take_fp_exceptions();
    along_last_axis(l, axis, [&](word rows) {
        pock_new_like(reg.result, float64, reg.right);
        const double* x = reg.right->data<double>();
        double* out = reg.result->data<double>();
        for (word r = 0; r < rows && fits; ++r, x += l.items, out += l.items)
            for (word i = l.items; i-- != 0 && fits;) {
                ws_meet_interrupt();
                out[i] = x[i];
                double* const later = out + i + 1;
                fits = i + 1 == l.items || row->run({later, x + i, later, l.items - i - 1, true, false, mode});
            }
    });
    if (fits && scal_take_fp_exceptions()) err_signal(err::domain);
    if (fits)
        pock_squeeze_slot(reg.result);
    else // complex numbers, say
        reg.right.take(argument);
    return fits;
}

action scan(unsigned token) {
    if (!reg.left.empty()) err_signal(err::syntax, msg::function_does_not_take_left_argument);
    if (ns_is_reference(reg.right.value)) {
        prim_axis_single(0, true); // it has none
        reg.result.take(reg.right);
        return action::act_none;
    }
    pock_require_array(reg.right);
    const unsigned axis = prim_axis_single(reg.right->rank(), token == token::backslash);
    const held operand = exec_unwrapped(reg.function.as<code_cell>()->left);
    if (operand.empty()) err_signal(err::syntax);
    if (reg.right->item_count() < 2 || reg.right->shape()[axis] == 1) {
        reg.result.take(reg.right);
        return action::act_none;
    }
    if (operand == held::immediate(token::nor) || operand == held::immediate(token::nand))
        pock_coerce_slot(reg.right, boolean);
    else
        pock_squeeze_slot(reg.right);
    const axis_layout l(reg.right.get(), axis);
    const bool fast = reg.right->element() == boolean ? scan_bits(operand, l, axis) : scan_numbers(operand, l);
    if (fast || scan_by_definition(operand, l, axis)) return action::act_none;
    pock_new_like(reg.result, nested, reg.right);
    return op_fold(token, l);
}

} // namespace

action op_scan_last() { return scan(token::backslash); }
action op_scan_first() { return scan(token::backslash_first); }

} // namespace zalvor
