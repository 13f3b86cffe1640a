// f/ and f⌿: the operand stands between the items along an axis, the last ones meet first. f\ does the same with every
// beginning of the axis.
#include "operators/reduce/fold.h"

#include "arrays/mixed.h"
#include "arrays/runs.h"
#include "arrays/transpose.h"
#include "core/parse.h"
#include "kernels/kern_table.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "operators/op.h"
#include "operators/reduce/bits.h"
#include "operators/reduce/vecsum.h"
#include "scalar/axis.h"
#include "scalar/scal.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace zalvor {

namespace {

struct fold_frame : op_frame { // three value slots: there is no left argument
    word next;                 // 9   result item under construction
    word first;                // 10  where the items that it stands for begin
    word remaining;            // 11  how many are still to come
    word items, step;          // 12, 13
    word results;              // 14
    word prefixes;             // 15  f\ instead of f/
    word result_expected;      // 16
    static constexpr unsigned held_words = 3;
};
static_assert(sizeof(fold_frame) == 17 * 8);
fold_frame* frame() { return si_top<fold_frame>(); }

void begin_result_item() {
    fold_frame* f = frame();
    const word offset = f->next % f->step, along = f->next / f->step;
    const word block = f->prefixes ? along / f->items : along;
    f->first = block * f->items * f->step + offset;
    f->remaining = f->prefixes ? along % f->items + 1 : f->items;
}

void load_item(slot& to) { // the last one of what remains
    fold_frame* f = frame();
    const word index = f->first + --f->remaining * f->step;
    to.share(f->right);
    to.set(pock_item_at(to, index));
}

action fold_loop(bool operand_done) {
    for (;;) {
        if (operand_done) {
            reg.right.take(reg.result);
        } else {
            begin_result_item();
            load_item(reg.right);
        }
        while (frame()->remaining != 0) {
            load_item(reg.left);
            reg.function = pock_share(frame()->cell.as<code_cell>()->left);
            exec.modes.result_expected = frame()->remaining != 0 || frame()->result_expected;
            PASS_ON(exec_apply_function(false));
            reg.right.take(reg.result);
        }
        fold_frame* f = frame();
        f->result->items()[f->next] = reg.right.give();
        operand_done = false;
        if (++f->next == f->results) {
            exec.modes.result_expected = std::uint8_t(f->result_expected);
            return op_finish_collect();
        }
    }
}

// An array shaped like the right argument without one axis.
pocket* new_result(element_type type, unsigned axis) {
    const unsigned rank = reg.right->rank();
    word count = 1;
    for (unsigned i = 0; i < rank; ++i)
        if (i != axis) count = pock_mul_count(count, reg.right->shape()[i]);
    pocket* result = pock_new(type, rank - 1, count);
    const word* shape = reg.right->shape();
    std::copy_n(shape, axis, result->shape());
    std::copy_n(shape + axis + 1, rank - 1 - axis, result->shape() + axis);
    return result;
}

held empty_vector_of(held prototype) { // 0/p
    if (prototype->is_character()) return pock_empty_text();
    if (!prototype->is_nested()) return pock_empty_numeric();
    temp_entry keep{pock_share(prototype)};
    pocket* none = pock_new(element_type::nested, 1, 0);
    *none->items() = pock_share(*keep->items());
    return none;
}

// The result array when there is nothing to apply the operand to.
action reduce_empty(held operand, const axis_layout& l, unsigned axis) {
    const word results = l.blocks * l.step;
    temp_entry item{results == 0 ? prim_prototype(reg.right) : op_identity_like(operand)};
    reg.result.set(new_result(element_type::nested, axis));
    held* items = reg.result->items();
    for (word i = 0; i < std::max<word>(results, 1); ++i) items[i] = pock_share(item.value);
    if (results == 0)
        op_fill_empty_result();
    else
        pock_simplify(reg.result);
    return action::act_none;
}

// A⍨/ : the operand doesn't look at its arguments.
held constant_operand(held operand) {
    if (!operand.is_pocket() || operand->kind() != pocket_class::code_cell || operand->type & code_cell::train)
        return {};
    const code_cell* cell = operand.as<code_cell>();
    return cell->code == held::immediate(token::commute) && !exec_is_function(cell->left) ? cell->left : held{};
}

action fill_result(held item, unsigned axis) {
    const temp_entry keep{pock_share(item)};
    reg.result.set(new_result(element_type::nested, axis));
    held* items = reg.result->items();
    for (word i = 0, n = reg.result->item_count(); i < n; ++i) items[i] = pock_share(keep.value);
    pock_simplify(reg.result);
    return action::act_none;
}

// Vector kernels: plus, minus, times and the extremes of the ordinary number types. False: not here.
void check_finite(double x) {
    if (!std::isfinite(x)) err_signal(err::domain);
}

bool sum_vector(const axis_layout& l) {
    vector_total total;
    if (!op_vector_sum(reg.right->element(), reg.right->data(), 0, l.items, total)) return false;
    switch (total.type) {
    case element_type::int32: reg.result.set(pock_from_int(total.int32)); break;
    case element_type::float64:
        check_finite(total.float64);
        reg.result.set(pock_from_float(total.float64));
        pock_squeeze_slot(reg.result);
        break;
    case element_type::cmpx: reg.result.set(pock_from_complex(total.cmpx)); break;
    default: reg.result.set(pock_from_decimal(total.decf_bid)); break;
    }
    return true;
}

void fold_along_rows(kernels::fold_op op, const axis_layout& l, unsigned axis) {
    const kernels::kernel_table& k = kernels::kern_table;
    const bool extreme = op >= kernels::fold_maximum;
    const element_type type = reg.right->element();
    reg.result.set(new_result(extreme ? type : element_type::float64, axis));
    const unsigned t = unsigned(type) - 2, bytes = info_of(type).bytes;
    const std::uint8_t* x = reg.right->data();
    std::uint8_t* out = reg.result->data();
    const bool integer_sum = op == kernels::fold_plus && type != element_type::float64;
    for (word i = 0; i < l.blocks; ++i, x += l.items * bytes) {
        if (extreme) {
            k.extreme[op - kernels::fold_maximum][t](out + i * bytes, x, l.items);
            continue;
        }
        double& r = reinterpret_cast<double*>(out)[i];
        r = integer_sum ? double(k.sum[t](x, l.items)) : k.fold[op][t](x, l.items);
        check_finite(r);
    }
}

void fold_rows(kernels::fold_op op, const axis_layout& l, unsigned axis) {
    const bool extreme = op >= kernels::fold_maximum;
    const element_type type = reg.right->element();
    reg.result.set(new_result(extreme ? type : element_type::float64, axis));
    const unsigned t = unsigned(type) - 2, bytes = info_of(type).bytes, result_bytes = extreme ? bytes : 8;
    const kernels::row_kernel add_row = kernels::kern_table.row[op][t];
    for (word block = 0; block < l.blocks; ++block) {
        const std::uint8_t* first = reg.right->data() + block * l.items * l.step * bytes;
        std::uint8_t* out = reg.result->data() + block * l.step * result_bytes;
        const std::uint8_t* last = first + (l.items - 1) * l.step * bytes;
        if (extreme || type == element_type::float64) {
            std::copy_n(last, l.step * bytes, out);
        } else {
            std::fill_n(reinterpret_cast<double*>(out), l.step, 0.0);
            kernels::kern_table.row[kernels::fold_plus][t](out, last, l.step);
        }
        for (const std::uint8_t* row = last; row != first;) add_row(out, row -= l.step * bytes, l.step);
    }
    if (extreme) return;
    const double* r = reg.result->data<double>();
    for (word i = 0, n = l.blocks * l.step; i < n; ++i) check_finite(r[i]);
}

// Functions that answer booleans with booleans: each run of bits is settled by a search or a count.
void fold_bits(unsigned truth, const axis_layout& l, unsigned axis) {
    if (l.step != 1) {
        prim_move_axes_last(axis, 1);
        reg.right.take(reg.result);
        axis = reg.right->rank() - 1;
    }
    reg.result.set(new_result(element_type::boolean, axis));
    const bit_fold f(truth);
    for (word i = 0, n = l.blocks * l.step; i < n; ++i)
        set_bit_at(reg.result->data(), i, f.reduce(reg.right->data(), i * l.items, l.items));
}

bool reduce_fast(held operand, const axis_layout& l, unsigned axis) {
    if (!operand.is_immediate() || !reg.right->is_plain()) return false;
    const bool whole_vector = l.blocks * l.step == 1 && reg.right->rank() == 1;
    if (operand.bits == token::plus && whole_vector) return sum_vector(l);
    kernels::fold_op op;
    const bool boolean = reg.right->element() == element_type::boolean;
    if (const unsigned truth = op_truth_table(unsigned(operand.bits)); boolean && truth != 0) {
        fold_bits(truth, l, axis);
        if (reg.result->rank() == 0) reg.result.set(pock_bool(bit_at(reg.result->data(), 0)));
        return true;
    }
    switch (operand.bits) {
    case token::plus: op = kernels::fold_plus; break;
    case token::minus: op = kernels::fold_minus; break;
    case token::times: op = kernels::fold_times; break;
    case token::ceiling: op = kernels::fold_maximum; break;
    case token::floor: op = kernels::fold_minimum; break;
    default: return false;
    }
    if (decimal_arithmetic() && op < kernels::fold_maximum) return false;
    if (boolean && op == kernels::fold_plus && l.step == 1 && l.items <= INT32_MAX) {
        pocket* const sums = new_result(element_type::int32, axis);
        reg.result.set(sums);
        for (word i = 0; i < l.blocks; ++i)
            sums->data<std::int32_t>()[i] =
                std::int32_t(kernels::kern_table.count_ones(reg.right->data(), i * l.items, l.items));
        pock_squeeze_slot(reg.result);
        return true;
    }
    if (boolean) pock_coerce_slot(reg.right, element_type::int8);
    const element_type type = reg.right->element();
    if (type < element_type::int8 || type > element_type::float64) return false;
    if (l.step == 1)
        fold_along_rows(op, l, axis);
    else
        fold_rows(op, l, axis);
    pock_squeeze_slot(reg.result);
    return true;
}

// Any scalar function, on whole slices of the axis at a time.
void fold_slices(unsigned function, const axis_layout& l, unsigned axis) {
    temp_entry array, slice;
    array.take(reg.right);
    const unsigned rank = array->rank();
    word shape[max_rank];
    std::copy_n(array->shape(), axis, shape);
    std::copy(array->shape() + axis + 1, array->shape() + rank, shape + axis);
    const auto gather = [&](slot& to, word i) {
        pock_new_shaped(to, array->element(), rank - 1, shape);
        item_place out(to.get());
        for (word block = 0; block < l.blocks; ++block) {
            item_place in(array.get(), (block * l.items + i) * l.step);
            items_copy(out, in, l.step);
        }
    };
    gather(reg.right, l.items - 1);
    for (word i = l.items - 1; i-- != 0;) {
        gather(reg.left, i);
        static_cast<void>(scal_dyadic(function)); // plain data: no APL code runs
        reg.right.take(reg.result);
    }
    reg.left.release();
    reg.result.take(reg.right);
}

action reduce(unsigned token) {
    if (!reg.left.empty()) return op_windows(token);
    if (ns_is_reference(reg.right.value)) {
        prim_axis_single(0, true); // it has none
        reg.result.take(reg.right);
        return action::act_none;
    }
    pock_require_array(reg.right);
    const unsigned axis = prim_axis_single(reg.right->rank(), token == token::slash);
    if (reg.right->rank() == 0) {
        reg.result.take(reg.right);
        return action::act_none;
    }
    const held operand = exec_unwrapped(reg.function.as<code_cell>()->left);
    const axis_layout l(reg.right.get(), axis);
    if (l.blocks * l.items * l.step != 0 && reduce_fast(operand, l, axis)) return action::act_none;
    if (l.blocks * l.step > 1 && l.items > 1 && reg.right->is_plain() && operand.is_immediate() &&
        scal_is_dyadic(unsigned(operand.bits))) {
        fold_slices(unsigned(operand.bits), l, axis);
        return action::act_none;
    }
    if (l.blocks * l.items * l.step == 0) return reduce_empty(operand, l, axis);
    if (const held constant = constant_operand(operand); !constant.empty()) return fill_result(constant, axis);
    reg.result.set(new_result(element_type::nested, axis));
    return op_fold(token, l);
}

} // namespace

held op_identity_item(held operand) {
    if (!operand.is_immediate()) err_signal(err::domain);
    const auto largest = [](bool negative) {
        constexpr double most = std::numeric_limits<double>::max();
        if (decimal_arithmetic()) return pock_from_decimal(negative ? -dec_largest : dec_largest);
        return pock_from_float(negative ? -most : most);
    };
    switch (operand.bits) {
    case token::plus:
    case token::minus:
    case token::stile:
    case token::or_:
    case token::less:
    case token::greater:
    case token::not_equal:
    case token::reverse:
    case token::reverse_first:
    case token::encode: return pock_bool_zero();
    case token::times:
    case token::divide:
    case token::power:
    case token::factorial:
    case token::and_:
    case token::less_equal:
    case token::equal:
    case token::greater_equal:
    case token::slash:
    case token::slash_first:
    case token::backslash:
    case token::backslash_first: return pock_bool_one();
    case token::ceiling: return largest(true);
    case token::floor: return largest(false);
    case token::comma:
    case token::table:
    case token::unique: return pock_empty_numeric();
    default: err_signal(err::domain);
    }
}

held op_identity_like(held operand) {
    const temp_entry prototype{prim_prototype(reg.right)};
    if (operand == held::immediate(token::comma) || operand == held::immediate(token::table))
        return empty_vector_of(prototype.value);
    temp_entry identity{op_identity_item(operand)};
    if (prototype->is_simple_scalar()) return identity.give();
    const temp_entry argument{reg.right.give()};
    reg.left.share(prototype.value);
    reg.right.share(prototype.value);
    static_cast<void>(scal_dyadic(scal_zero)); // plain data: no APL code runs
    reg.right.take(reg.result);
    reg.left.take(identity);
    static_cast<void>(scal_dyadic(token::plus));
    reg.left.release();
    reg.right.share(argument.value);
    return reg.result.give();
}

axis_layout::axis_layout(const pocket* p, unsigned axis) : blocks(1), items(p->shape()[axis]), step(1) {
    for (unsigned i = 0; i < axis; ++i) blocks *= p->shape()[i];
    for (unsigned i = axis + 1; i < p->rank(); ++i) step *= p->shape()[i];
}

void op_reduce_rows(unsigned function) {
    const unsigned axis = reg.right->rank() - 1;
    const axis_layout l(reg.right.get(), axis);
    if (!reduce_fast(held::immediate(function), l, axis)) fold_slices(function, l, axis);
}

action op_fold(unsigned token, const axis_layout& l) {
    const word results = reg.result->item_count();
    op_push_frame<fold_frame>(token);
    fold_frame* f = frame();
    f->items = l.items;
    f->step = l.step;
    f->results = results;
    f->prefixes = token == token::backslash || token == token::backslash_first;
    f->result_expected = exec.modes.result_expected;
    return fold_loop(false);
}

action op_reduce_last() { return reduce(token::slash); }
action op_reduce_first() { return reduce(token::slash_first); }
action op_fold_resume() { return fold_loop(true); }
action op_reduce_resume() { return si_top<op_frame>()->slots == 3 ? fold_loop(true) : op_windows_resume(); }

} // namespace zalvor
