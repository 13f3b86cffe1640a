// ∘.g: every item of the left argument meets every item of the right one.
#include "codes/messages/general_messages.h"
#include "core/parse.h"
#include "memory/heap/long_work.h"
#include "memory/values/pockutil.h"
#include "operators/fast/outer_fast.h"
#include "operators/op.h"

#include <algorithm>

namespace zalvor {

namespace {

struct outer_frame : op_frame {
    word left_index, right_index; // 9, 10
    word left_items, right_items; // 11, 12
};
outer_frame* frame() { return si_top<outer_frame>(); }

action op_outer_loop(bool operand_done) {
    for (;; operand_done = false) {
        if (!operand_done) {
            ws_work_on();
            reg.left.share(frame()->left);
            reg.left.set(pock_item_at(reg.left, frame()->left_index));
            reg.right.share(frame()->right);
            reg.right.set(pock_item_at(reg.right, frame()->right_index));
            reg.function = pock_share(frame()->cell.as<code_cell>()->right);
            PASS_ON(exec_apply_function(false));
        }
        outer_frame* f = frame();
        f->result->items()[f->left_index * f->right_items + f->right_index] = reg.result.give();
        if (++f->right_index < f->right_items) continue;
        f->right_index = 0;
        if (++f->left_index >= f->left_items) return op_finish_collect();
    }
}

action op_outer_product() {
    if (reg.left.empty()) err_signal(err::syntax, why::function_requires_left_argument);
    pock_require_nested(reg.left);
    pock_require_nested(reg.right);
    const unsigned left_rank = reg.left->rank(), rank = left_rank + reg.right->rank();
    if (rank > max_rank) err_signal(err::limit, why::rank_of_result_would_exceed_maximum);
    const word left_items = reg.left->item_count(), right_items = reg.right->item_count();
    const word count = pock_mul_count(left_items, right_items);
    word shape[max_rank];
    std::copy_n(reg.right->shape(), rank - left_rank, std::copy_n(reg.left->shape(), left_rank, shape));

    if (op_outer_fast(exec_unwrapped(reg.function.as<code_cell>()->right), rank, shape)) return action::act_none;

    pocket* result = pock_new(element_type::nested, rank, count);
    std::copy_n(shape, rank, result->shape());
    reg.result.set(result);
    op_push_frame<outer_frame>(token::product_dot);
    // Of empty arguments the prototypes meet once: what comes of it is the result's prototype.
    frame()->left_items = count == 0 ? 1 : left_items;
    frame()->right_items = count == 0 ? 1 : right_items;
    return op_outer_loop(false);
}

} // namespace

action op_product_start() {
    const code_cell* cell = reg.function.as<code_cell>();
    if (cell->left == held::immediate(token::jot)) return op_outer_product();
    return op_inner_product();
}

action op_outer_resume() { return op_outer_loop(true); }

} // namespace zalvor
