// ∘.g: every item of the left argument meets every item of the right one.
#include "codes/messages/general_messages.h"
#include "core/parse.h"
#include "memory/values/pockutil.h"
#include "operators/fast/formula.h"
#include "operators/fast/outer_fast.h"
#include "operators/op.h"
#include "operators/operands/whole_arrays.h"

#include <algorithm>

namespace zalvor {

namespace {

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

    const held operand = exec_unwrapped(reg.function.as<code_cell>()->right);
    if (op_outer_fast(operand, rank, shape)) return action::act_none;

    // Of empty arguments the prototypes meet once: what comes of it is the result's prototype.
    if (left_items > 1 && right_items > 1) {
        op_repeat_items(reg.left, right_items, rank, shape);
        op_reshape(reg.right, rank, shape);
    }
    if (count != 0 && op_apply_formula(exec_unwrapped(reg.function.as<code_cell>()->right), rank, shape))
        return action::act_none;
    pocket* const result = pock_new(element_type::nested, rank, count);
    std::copy_n(shape, rank, result->shape());
    reg.result.set(result);
    return op_each_pairs(token::product_dot);
}

} // namespace

action op_product_start() {
    const code_cell* cell = reg.function.as<code_cell>();
    if (cell->left == held::immediate(token::jot)) return op_outer_product();
    return op_inner_product();
}

} // namespace zalvor
