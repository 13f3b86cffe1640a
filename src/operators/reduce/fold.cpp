// f/ and f⌿: the operand stands between the items along an axis, the last ones meet first. f\ does the same with every
// beginning of the axis.
#include "operators/reduce/fold.h"

#include "arrays/mixed.h"
#include "arrays/prototypes.h"
#include "arrays/runs.h"
#include "arrays/takedrop.h"
#include "core/doors/bytecode.h"
#include "core/parse.h"
#include "memory/heap/long_work.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "operators/op.h"
#include "operators/reduce/fold_fast.h"
#include "operators/reduce/join.h"
#include "scalar/axis.h"
#include "scalar/scal.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <bit>

namespace zalvor {

namespace {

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
    // Counting down first makes `remaining` both the number of items left and the place of the one
    // taken: with first 13, step 4 and 3 remaining, this loads the item at 21 and leaves 2.
    const word index = f->first + --f->remaining * f->step;
    to.share(f->right);
    to.set(pock_item_at(to, index));
}

bool goes_by_beginnings(unsigned token) { return token == token::backslash || token == token::backslash_first; }

void push_frame(unsigned token, const axis_layout& l) { // with the result register's items to be filled
    // Counted while the result is still in its register; the loop later reaches it through the
    // frame.
    const word results = reg.result->item_count();
    op_push_frame<fold_frame>(token);
    fold_frame* f = frame();
    f->items = l.items;
    f->step = l.step;
    f->results = results;
    f->prefixes = goes_by_beginnings(token);
    f->result_expected = exec.modes.result_expected;
}

void load_next() { // the operand, and its left argument
    load_item(reg.left);
    reg.function = pock_share(frame()->cell.as<code_cell>()->left);
    // This item is already counted off, so a `remaining` other than 0 means that a further call
    // needs the answer of this one. The last call for a result item runs with the caller's own
    // setting.
    exec.modes.result_expected = frame()->remaining != 0 || frame()->result_expected;
}

bool begins_with_items(const fold_frame* f) { return f->first == 0 && f->step == 1; }

// Whether bytecode is asked to make the calls that remain. It is before the first one, and now and then later, since
// the operand may have become hot meanwhile: at every 32nd call or, where the items must be gathered for it first, when
// 2, 4, 8 and so on are left.
bool may_go_without_frames(bool begins) {
    constexpr word calls_between = 32;
    const fold_frame* const f = frame();
    if (f->remaining <= 1 || !f->result_expected) return false;
    // Gathering copies what remains, so asking at powers of two bounds the copying: from 100 items
    // left it comes at 64, 32, 16, 8, 4 and 2, at most 126 items in total.
    return begins || (begins_with_items(f) ? f->remaining % calls_between == 0 : std::has_single_bit(f->remaining));
}

// The value so far is in the right register, and each call puts the next item to its left. When
// the operand can't finish inside exec_apply_function, PASS_ON leaves the loop; op_fold_resume or
// op_reduce_resume enters it again with operand_done, the answer then being in the result
// register. What must outlast a call is kept in the frame.
action op_reduce_loop(bool operand_done) {
    for (;;) {
        if (operand_done) {
            reg.right.take(reg.result);
        } else {
            begin_result_item();
            load_item(reg.right);
        }
        // A beginning of one item has nothing remaining here, and the item itself is the answer.
        for (bool begins = !operand_done; frame()->remaining != 0; begins = false) {
            if (may_go_without_frames(begins)) {
                PASS_ON(bc_try_reduce());
                if (frame()->remaining == 0) break;
            }
            ws_work_on();
            load_next();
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

// The result array when there is nothing to apply the operand to.
action reduce_empty(held operand, const axis_layout& l, unsigned axis) {
    const word results = l.blocks * l.step;
    // op_reduce_identity reads the right register and works in the result register, so it has to
    // run before the result is made. +/3 0⍴0 has 3 results and takes the identity; +/0 3⍴0 has
    // none and takes the prototype.
    temp_entry item{results == 0 ? prim_prototype(reg.right) : op_reduce_identity(operand)};
    reg.result.set(op_new_reduced(element_type::nested, axis));
    held* items = reg.result->items();
    // An empty result still gets one item, its prototype, hence at least one round.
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
    // The reference still belongs to the cell; fill_result takes one of its own.
    return cell->code == held::immediate(token::commute) && !exec_is_function(cell->left) ? cell->left : held{};
}

action fill_result(held item, unsigned axis) {
    const temp_entry keep{pock_share(item)};
    reg.result.set(op_new_reduced(element_type::nested, axis));
    held* items = reg.result->items();
    for (word i = 0, n = reg.result->item_count(); i < n; ++i) items[i] = pock_share(keep.value);
    pock_simplify(reg.result);
    return action::act_none;
}

// Any scalar function, on whole slices of the axis at a time.
void fold_slices(unsigned function, const axis_layout& l, unsigned axis) {
    temp_entry array, slice;
    // scal_dyadic takes its arguments from the left and right registers, so the whole array moves
    // out first.
    array.take(reg.right);
    const unsigned rank = array->rank();
    word shape[max_rank];
    std::copy_n(array->shape(), axis, shape);
    std::copy(array->shape() + axis + 1, array->shape() + rank, shape + axis);
    const auto gather = [&](slot& to, word i) {
        pock_new_shaped(to, array->element(), rank - 1, shape);
        // Slice i is one run of l.step items from each block. For the shape 2 3 4 along its second
        // axis, slice 2 puts the runs of 4 that begin at 8 and 20 into an array of shape 2 4.
        items_copy_rows({to.get()}, l.step, {array.get(), i * l.step}, l.items * l.step, l.step, l.blocks);
    };
    gather(reg.right, l.items - 1);
    // Right to left, as APL reduces: the last slice is the first right argument, and slice 0 the
    // final left one.
    for (word i = l.items - 1; i-- != 0;) {
        gather(reg.left, i);
        static_cast<void>(scal_dyadic(function)); // plain data: no APL code runs
        reg.right.take(reg.result);
    }
    reg.left.release();
    reg.result.take(reg.right);
}

// The first or the last item along the axis: all that is left of ⊣/ and ⊢/, and of an axis of one item.
action one_slice(bool last, unsigned axis) {
    word shape[max_rank];
    const unsigned rank = reg.right->rank();
    std::copy(reg.right->shape() + axis + 1, reg.right->shape() + rank, std::copy_n(reg.right->shape(), axis, shape));
    // A take of 1 along this axis alone, or of ¯1 for the last item. The reshape then drops the
    // axis, whose length is now 1.
    td_request one{.axes = 1u << axis, .negative = unsigned(last) << axis, .amount = {}};
    one.amount[axis] = 1;
    prim_take_drop_core(false, one, td_new_axes::never);
    reg.right.take(reg.result);
    prim_reshape_to(rank - 1, shape);
    return action::act_none;
}

// Primitives that need no application item by item.
bool reduce_primitive(unsigned function, const axis_layout& l, unsigned axis) {
    if (!reg.right->is_plain() || !scal_is_dyadic(function)) return false;
    if (op_reduce_fast(function, l, axis)) return true;
    if (l.blocks * l.step == 1) return false;
    fold_slices(function, l, axis);
    return true;
}

action op_reduce(unsigned token) {
    if (!reg.left.empty()) return op_nwise_reduce(token);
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
    if (l.blocks * l.items * l.step == 0) return reduce_empty(operand, l, axis);
    // An axis of one item is left to one_slice, which applies nothing; op_reduce_fast asks for at
    // least two.
    if (l.items != 1 && operand.is_immediate() && reduce_primitive(unsigned(operand.bits), l, axis))
        return action::act_none;
    if (op_lift_space_along(axis)) return exec_apply_function(false);
    if (const held constant = constant_operand(operand); !constant.empty()) return fill_result(constant, axis);
    const bool last = operand == held::immediate(token::right_tack);
    if (l.items == 1 || last || operand == held::immediate(token::left_tack)) return one_slice(last, axis);
    if (op_join(operand, l, axis) || op_join_with_constant(operand)) return action::act_none;
    reg.result.set(op_new_reduced(element_type::nested, axis));
    return op_fold(token, l);
}

} // namespace

pocket* op_new_reduced(element_type type, unsigned axis) {
    const unsigned rank = reg.right->rank();
    word count = 1;
    // The size of the argument sets no bound here: 0 3 4⍴0 has no items, yet its reduction along
    // the first axis has 12.
    for (unsigned i = 0; i < rank; ++i)
        if (i != axis) count = pock_mul_count(count, reg.right->shape()[i]);
    pocket* result = pock_new(type, rank - 1, count);
    const word* shape = reg.right->shape();
    std::copy_n(shape, axis, result->shape());
    std::copy_n(shape + axis + 1, rank - 1 - axis, result->shape() + axis);
    return result;
}

bool op_lift_space_along(unsigned axis) {
    if (!op_lift_space()) return false;
    ns_push_space_frame();
    ns_switch_to_space(reg.function.as<code_cell>()->right);
    // The axis was read by the ⎕IO of this space and will be read again by that of the other, so
    // it is written in the latter's terms: axis 1, counted from 0, becomes 2 where ⎕IO is 1.
    const word origin = word(quad_io());
    ns_pop_space_frame();
    reg.axis.set(pock_from_u64(axis + origin));
    return true;
}

axis_layout::axis_layout(const pocket* p, unsigned axis) : blocks(1), items(p->shape()[axis]), step(1) {
    for (unsigned i = 0; i < axis; ++i) blocks *= p->shape()[i];
    for (unsigned i = axis + 1; i < p->rank(); ++i) step *= p->shape()[i];
}

void op_reduce_rows(unsigned function) {
    const unsigned axis = reg.right->rank() - 1;
    const axis_layout l(reg.right.get(), axis);
    if (l.items == 1)
        static_cast<void>(one_slice(true, axis));
    else if (!op_reduce_fast(function, l, axis))
        fold_slices(function, l, axis);
}

held op_items_to_fold() {
    const fold_frame* const f = frame();
    if (begins_with_items(f)) return pock_share(f->right);
    temp_entry gathered;
    const word count = f->remaining;
    pock_new_shaped(gathered, f->right->element(), 1, &count);
    items_copy_rows({gathered.get()}, 1, {frame()->right.get(), frame()->first}, frame()->step, 1, count);
    items_share(gathered.get());
    return gathered.give();
}

action op_fold(unsigned token, const axis_layout& l) {
    push_frame(token, l);
    return op_reduce_loop(false);
}

void op_fold_go_on(word to_come, word answers) {
    const unsigned token = unsigned(reg.function.as<code_cell>()->code.bits);
    if (!goes_by_beginnings(token)) reg.result.set(op_new_reduced(element_type::nested, 0));
    push_frame(token, axis_layout(reg.right.get(), 0));
    // begin_result_item derives `first` from `next`, and sets `remaining` as if no call had been
    // made, so to_come has to replace it afterwards. For f/ of 5 items with 3 to come it is 5,
    // then 3; load_next loads the item at 2 and leaves 2.
    frame()->next = answers;
    begin_result_item();
    frame()->remaining = to_come;
    load_next();
}

action op_reduce_last() { return op_reduce(token::slash); }
action op_reduce_first() { return op_reduce(token::slash_first); }
action op_fold_resume() { return op_reduce_loop(true); }
// The frame of n f/ holds more values than the three of a fold_frame.
action op_reduce_resume() { return si_top<op_frame>()->slots == 3 ? op_reduce_loop(true) : op_nwise_resume(); }

} // namespace zalvor
