// f@g: the right argument with some of its items replaced. The right operand selects them, by indices or as a function
// that gives a mask; the left one is the new items, or makes them of the old ones.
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

struct at_frame : slots_frame {
    held cell, left;
    held array;   // where nobody else holds it, it is changed in place
    held indices; // empty while the right operand runs
    held mask;    // when there is one, the array is ravelled; its shape stays here
    word origin;
    word result_expected;
    static constexpr unsigned held_words = 5;
};
at_frame* frame() { return si_top<at_frame>(); }
const code_cell* operands() { return frame()->cell.as<code_cell>(); }

action apply_operand(held function, std::uint8_t result_expected) {
    reg.function = pock_share(function);
    exec.modes.result_expected = result_expected;
    return exec_apply_function(false);
}

void check_indices(held indices) {
    if (!indices->is_array()) err_signal(err::domain);
    if (indices->is_plain() && indices->rank() > 1) err_signal(err::rank, why::right_operand_rank_too_high);
}

void check_mask(slot& mask) {
    if (mask.empty()) err_signal(err::value, why::right_operand_no_result);
    if (!mask.is_pocket() || !mask->is_plain()) err_signal(err::domain, why::right_operand_not_boolean);
    pock_squeeze(mask.get());
    if (mask->element() != element_type::boolean && mask->item_count() != 0) {
        local_acc items(mask, value_type::boolean, why::right_operand_not_boolean);
        for (word n = items.count; n != 0; --n) items.next();
    }
    const held array = frame()->array;
    if (mask->rank() != array->rank()) err_signal(err::rank, why::right_operand_and_argument_ranks_differ);
    if (!std::equal(mask->shape(), mask->shape() + mask->rank(), array->shape()))
        err_signal(err::length, why::right_operand_and_argument_lengths_differ);
}

// Of a ravelled array the marked items have simple indices, whatever the rank was.
void take_mask() {
    check_mask(reg.result);
    const word count = reg.result->item_count();
    frame()->mask = pock_share(reg.result.value);
    reg.right.take(reg.result);
    prim_reshape_keep_items(1, &count);
    reg.right.take(reg.result);
    static_cast<void>(prim_where()); // runs no APL code
    frame()->indices = reg.result.give();
    reg.right.take(frame()->array);
    prim_reshape_keep_items(1, &count);
    reg.right.release();
    frame()->array = reg.result.give();
}

void select_old_items() { // into the right-argument register
    reg.left.share(frame()->array);
    reg.right.share(frame()->indices);
    if (reg.right->is_nested())
        idx_choose_or_reach(frame()->origin);
    else
        idx_select_cells(frame()->origin);
    reg.right.take(reg.result);
}

void store_major_cells(slot& array, slot& items) {
    if (array->rank() == 0) err_signal(err::length);
    index_lists lists;
    lists.add().share(frame()->indices);
    while (lists.size() < array->rank()) lists.add();
    idx_store_selected(array, lists, frame()->origin, items);
}

void store_chosen_items(slot& array, slot& items) {
    reg.right.share(frame()->indices);
    if (reg.right->item_count() == 0) return iass_check_conform(reg.right->rank(), reg.right->shape(), items);
    reg.left.share(array.value);
    idx_choose_or_reach_places(frame()->origin);
    reg.left.release();
    temp_entry places{reg.result.give()};
    if (places->is_nested())
        iass_store_paths(array, places, items);
    else
        iass_store_positions(array, places, items);
}

// The new items are in the result register.
action replace_items() {
    temp_entry items{reg.result.give()}, array;
    array.take(frame()->array);
    if (map_is_mapped(array.get())) pock_unshare(array); // else its file would change
    if (frame()->indices->is_nested())
        store_chosen_items(array, items);
    else
        store_major_cells(array, items);
    if (const held mask = frame()->mask) {
        word shape[max_rank];
        std::copy_n(mask->shape(), mask->rank(), shape);
        reg.right.take(array);
        prim_reshape_keep_items(mask->rank(), shape);
    } else {
        reg.result.take(array);
    }
    reg.right.release();
    exec.modes.result_expected = std::uint8_t(frame()->result_expected);
    si_drop_top();
    return action::act_none;
}

action make_new_items() {
    frame()->origin = word(quad_io());
    if (exec_is_function(operands()->left)) {
        select_old_items();
        reg.left.take(frame()->left);
        PASS_ON(apply_operand(operands()->left, 1));
        PASS_ON(exec_resolve_register(reg.result, action::act_resume_operator));
    } else {
        if (frame()->left) err_signal(err::syntax, why::array_left_argument_and_array_left_operand);
        reg.result.share(operands()->left);
    }
    return replace_items();
}

} // namespace

action op_at() {
    if (reg.function.as<code_cell>()->left.empty()) err_signal(err::syntax);
    exec_resolve_cell(reg.right);
    prim_enclose_ref_in_slot(reg.right);
    const bool by_mask = exec_is_function(reg.function.as<code_cell>()->right);
    if (!by_mask) check_indices(reg.function.as<code_cell>()->right);

    at_frame* const f = pock_push_frame<at_frame>(token::at);
    f->cell = std::exchange(reg.function, held{});
    f->left = reg.left.give();
    f->array = reg.right.give();
    f->result_expected = exec.modes.result_expected;
    if (!by_mask) {
        f->indices = pock_share(operands()->right);
        return make_new_items();
    }
    reg.right.share(f->array);
    PASS_ON(apply_operand(operands()->right, result_welcome));
    return op_at_resume();
}

action op_at_resume() {
    PASS_ON(exec_resolve_register(reg.result, action::act_resume_operator));
    if (frame()->indices) return replace_items();
    take_mask();
    return make_new_items();
}

} // namespace zalvor
