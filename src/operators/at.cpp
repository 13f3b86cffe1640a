// f@g: the right argument with some of its items replaced. The right operand selects them, by indices or as a function
// that gives a mask; the left one is the new items, or makes them of the old ones.
#include "operators/at.h"
#include "arrays/mixed.h"
#include "arrays/search/where.h"
#include "arrays/select/index.h"
#include "arrays/select/pick.h"
#include "arrays/select/store.h"
#include "codes/messages/general_messages.h"
#include "core/cells/resolve.h"
#include "core/parse.h"
#include "memory/heap/mapped.h"
#include "memory/values/fsup.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "operators/op.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

namespace {

// What must outlive a call of f or g, which may run APL code. held_words counts the references,
// which stand first; a new one belongs among them and in the count.
struct at_frame : slots_frame {
    held cell, left;
    held array, indices, mask; // of its places; there are no indices while the right operand runs
    word origin;
    word result_expected;
    static constexpr unsigned held_words = 5;
};
at_frame* frame() { return si_top<at_frame>(); }
const code_cell* operands() { return frame()->cell.as<code_cell>(); }

// Moved rather than shared: a second reference left in the frame would keep the array from being
// changed in place.
void take_from_frame(at_places& p) {
    p.array.take(frame()->array);
    p.indices.take(frame()->indices);
    p.mask.take(frame()->mask);
    p.origin = frame()->origin;
}
void give_to_frame(at_places& p) { // which has none of them
    frame()->array = p.array.give();
    frame()->indices = p.indices.give();
    frame()->mask = p.mask.give();
    frame()->origin = p.origin;
}

// The arguments must be in their registers already. The function is shared because the cell in the
// frame keeps its own reference.
action apply_operand(held function, std::uint8_t result_expected) {
    reg.function = pock_share(function);
    exec.modes.result_expected = result_expected;
    return exec_apply_function(false);
}

// An empty slot means that g returned nothing. The order of the last two tests matters: the shapes
// are compared over the rank of the mask, so the ranks must agree first.
void check_mask(slot& mask, const slot& array) {
    if (mask.empty()) err_signal(err::value, why::right_operand_no_result);
    if (!mask.is_pocket() || !mask->is_plain()) err_signal(err::domain, why::right_operand_not_boolean);
    pock_squeeze(mask.get());
    // The loop drops what it reads; it runs only so that an item that isn't boolean signals its
    // error. An empty mask of another type passes.
    if (mask->element() != element_type::boolean && mask->item_count() != 0) {
        local_acc items(mask, value_type::boolean, why::right_operand_not_boolean);
        for (word n = items.count; n != 0; --n) items.next();
    }
    if (mask->rank() != array->rank()) err_signal(err::rank, why::right_operand_and_argument_ranks_differ);
    if (!std::equal(mask->shape(), mask->shape() + mask->rank(), array->shape()))
        err_signal(err::length, why::right_operand_and_argument_lengths_differ);
}

// The indices apply to the first axis, and the entries of the other axes stay empty, which takes
// them whole: index 2 in a 3 by 4 matrix replaces row 2. A scalar has no first axis.
void store_major_cells(at_places& p, slot& items) {
    if (p.array->rank() == 0) err_signal(err::length);
    index_lists lists;
    lists.add().share(p.indices.value);
    while (lists.size() < p.array->rank()) lists.add();
    idx_store_selected(p.array, lists, p.origin, items);
}

void store_chosen_items(at_places& p, slot& items) {
    reg.right.share(p.indices.value);
    // Nothing is replaced, but new items of an unsuitable shape must still be refused.
    if (reg.right->item_count() == 0) return iass_check_conform(reg.right->rank(), reg.right->shape(), items);
    reg.left.share(p.array.value);
    idx_choose_or_reach_places(p.origin);
    // Before the store, since this reference would make the array shared.
    reg.left.release();
    temp_entry places{reg.result.give()};
    if (places->is_nested())
        iass_store_paths(p.array, places, items);
    else
        iass_store_positions(p.array, places, items);
}

// The calls of f and g have overwritten result_expected, so the value saved by push_frame is put
// back. It must be read before the frame is dropped.
action replace_items(at_places& p, slot&& items) {
    op_at_replace(p, items);
    exec.modes.result_expected = std::uint8_t(frame()->result_expected);
    si_drop_top();
    return action::act_none;
}

action take_new_items() { // from the result register
    at_places p;
    take_from_frame(p);
    return replace_items(p, temp_entry{reg.result.give()});
}

// The last half of f@g, entered when the indices are known. An array f is itself the new items and
// needs no call. A function f gets the old items, and its answer is picked up here or, if the call
// has to be awaited, in op_at_resume.
action make_new_items(at_places& p) {
    // Read after g has answered, then kept in the frame: the items are put back by the same origin
    // by which they were taken, even if f changes ⎕IO.
    p.origin = word(quad_io());
    if (!exec_is_function(operands()->left)) {
        if (frame()->left) err_signal(err::syntax, why::array_left_argument_and_array_left_operand);
        return replace_items(p, temp_entry{pock_share(operands()->left)});
    }
    op_at_select(p);
    // After the selection, which needs the places in p, and before the call, since p is gone if
    // this function returns early.
    give_to_frame(p);
    reg.left.take(frame()->left);
    PASS_ON(apply_operand(operands()->left, 1));
    PASS_ON(exec_resolve_register(reg.result, action::act_resume_operator));
    return take_new_items();
}

// Moves the function and both arguments out of the registers, which the operand calls need for
// themselves.
void push_frame() {
    at_frame* const f = pock_push_frame<at_frame>(token::at);
    f->cell = std::exchange(reg.function, held{});
    f->left = reg.left.give();
    f->array = reg.right.give();
    f->result_expected = exec.modes.result_expected;
}

} // namespace

// Only simple indices are limited to a vector, as they choose major cells. A nested array may have
// any rank, since its items are places of their own.
void op_at_check_indices(held indices) {
    if (!indices->is_array()) err_signal(err::domain);
    if (indices->is_plain() && indices->rank() > 1) err_signal(err::rank, why::right_operand_rank_too_high);
}

// Of a ravelled array the marked items have simple indices, whatever the rank was.
void op_at_find(at_places& p) {
    // First, since the ravels below use the item count of the mask for the array too. A 2 by 3
    // mask with its first and last items set gives the indices 1 and 6 in origin 1.
    check_mask(p.mask, p.array);
    const word count = p.mask->item_count();
    reg.right.share(p.mask.value);
    prim_reshape_keep_items(1, &count);
    reg.right.take(reg.result);
    static_cast<void>(prim_where()); // runs no APL code
    p.indices.take(reg.result);
    reg.right.take(p.array);
    prim_reshape_keep_items(1, &count);
    reg.right.release();
    p.array.take(reg.result);
}

// Nested indices choose single items or reach into them, simple ones take major cells;
// op_at_replace makes the same distinction. Releasing the left register ends its share in the
// array.
void op_at_select(const at_places& p) {
    reg.left.share(p.array.value);
    reg.right.share(p.indices.value);
    if (reg.right->is_nested())
        idx_choose_or_reach(p.origin);
    else
        idx_select_cells(p.origin);
    reg.left.release();
    reg.right.take(reg.result);
}

void op_at_replace(at_places& p, slot& items) {
    if (map_is_mapped(p.array.get())) pock_unshare(p.array); // else its file would change
    if (p.indices->is_nested())
        store_chosen_items(p, items);
    else
        store_major_cells(p, items);
    // The array was ravelled by op_at_find and gets its shape back from the mask, which check_mask
    // found to agree: 6 items become 2 by 3 again.
    if (p.mask) {
        word shape[max_rank];
        std::copy_n(p.mask->shape(), p.mask->rank(), shape);
        reg.right.take(p.array);
        prim_reshape_keep_items(p.mask->rank(), shape);
    } else {
        reg.result.take(p.array);
    }
    reg.right.release();
}

void op_at_go_on(at_places& p) {
    // Emptied first, so that push_frame stores no array that give_to_frame would then overwrite.
    reg.right.release();
    push_frame();
    give_to_frame(p);
    // Asked of the frame, as p has been emptied. From f a result is required; from g it is only
    // welcome, so that check_mask can report its absence with a message of its own.
    exec.modes.result_expected = frame()->indices ? 1 : result_welcome;
}

// An array g is used as the indices at once. A function g is called with the whole argument, of
// which the frame keeps a reference for the replacement.
action op_at() {
    if (reg.function.as<code_cell>()->left.empty()) err_signal(err::syntax);
    exec_resolve_cell(reg.right);
    prim_enclose_ref_in_slot(reg.right);
    const bool by_mask = exec_is_function(reg.function.as<code_cell>()->right);
    // Before the frame is pushed, so that bad indices fail with the function and arguments still
    // in the registers.
    if (!by_mask) op_at_check_indices(reg.function.as<code_cell>()->right);
    push_frame();
    if (!by_mask) {
        at_places p;
        p.array.take(frame()->array);
        p.indices.share(operands()->right);
        return make_new_items(p);
    }
    reg.right.share(frame()->array);
    PASS_ON(apply_operand(operands()->right, result_welcome));
    return op_at_resume();
}

// Reached after the answer of either operand. Indices in the frame mean that it came from f and
// holds the new items; without them it is the mask from g, and f is still to come.
action op_at_resume() {
    PASS_ON(exec_resolve_register(reg.result, action::act_resume_operator));
    if (frame()->indices) return take_new_items();
    at_places p;
    p.array.take(frame()->array);
    p.mask.take(reg.result);
    op_at_find(p);
    return make_new_items(p);
}

} // namespace zalvor
