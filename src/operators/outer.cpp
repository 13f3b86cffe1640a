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

struct outer_shape {
    unsigned rank;
    word shape[max_rank];
    word left_items = reg.left->item_count(), right_items = reg.right->item_count();

    outer_shape() {
        const unsigned left_rank = reg.left->rank();
        rank = left_rank + reg.right->rank();
        if (rank > max_rank) err_signal(err::limit, why::rank_of_result_would_exceed_maximum);
        std::copy_n(reg.right->shape(), rank - left_rank, std::copy_n(reg.left->shape(), left_rank, shape));
    }
    void give_to_arguments() const { // so that g¨ meets all pairs
        op_repeat_items(reg.left, right_items, rank, shape);
        op_reshape(reg.right, rank, shape);
    }
};

action op_outer_product() {
    if (reg.left.empty()) err_signal(err::syntax, why::function_requires_left_argument);
    pock_require_nested(reg.left);
    pock_require_nested(reg.right);
    const outer_shape all;
    const word count = pock_mul_count(all.left_items, all.right_items);
    const held operand = exec_unwrapped(reg.function.as<code_cell>()->right);
    if (op_outer_fast(operand, all.rank, all.shape)) return action::act_none;

    // Of empty arguments the prototypes meet once: what comes of it is the result's prototype.
    if (all.left_items > 1 && all.right_items > 1) all.give_to_arguments();
    if (count != 0 && op_apply_formula(exec_unwrapped(reg.function.as<code_cell>()->right), all.rank, all.shape))
        return action::act_none;
    pocket* const result = pock_new(element_type::nested, all.rank, count);
    std::copy_n(all.shape, all.rank, result->shape());
    reg.result.set(result);
    return op_each_pairs(token::product_dot);
}

} // namespace

// For the bytecode executor, which calls g itself.
void op_outer_begin() { outer_shape().give_to_arguments(); }

action op_product_start() {
    const code_cell* cell = reg.function.as<code_cell>();
    if (cell->left == held::immediate(token::jot)) return op_outer_product();
    return op_inner_product();
}

} // namespace zalvor
