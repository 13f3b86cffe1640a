// f⍤k: the operand meets the cells of its arguments, the arrays that their last axes make.
#include "arrays/mixed.h"
#include "arrays/nest.h"
#include "core/reduce.h"
#include "memory/unshare.h"
#include "operators/op.h"

#include <algorithm>

namespace zalvor {

namespace {

// One number serves all; of two the first is for the left argument, the second for the right one and for the only one.
struct cell_ranks {
    // left stays 0 when the function is called without a left argument; the constructor then
    // returns before it gets that far.
    unsigned left = 0, right = 0;

    // Three numbers give the rank for a lone argument, then for the left, then for the right. With
    // 1 2 3 a lone argument gets 1, while two arguments get given[1], 2, and given[2], 3.
    explicit cell_ranks(held operand) {
        temp_entry k{pock_share(operand)};
        pock_require_array(k);
        // An empty array gets past this test whatever its type, so that it ends in the length
        // error below and not in a domain error.
        if (!k->is_numeric() && (!k->is_array() || k->item_count() != 0)) err_signal(err::domain);
        if (k->rank() > 1) err_signal(err::rank);
        const word count = k->item_count();
        if (count == 0 || count > 3) err_signal(err::length);
        const auto given = pock_ints(k);
        // A negative number counts back from the argument's rank: for rank 3, ¯1 gives 2 and ¯5
        // gives 0, while 7 is cut to 3. The result lies between 0 and the rank, so the
        // subtractions in check_frames can't wrap.
        const auto resolve = [](std::int64_t r, const slot& argument) {
            const std::int64_t rank = argument->is_array() ? argument->rank() : 0;
            return unsigned(r < 0 ? std::max<std::int64_t>(rank + r, 0) : std::min(r, rank));
        };
        if (reg.left.empty()) {
            right = resolve(count == 3 ? given[0] : given.back(), reg.right);
            return;
        }
        left = resolve(count == 1 ? given[0] : given[count - 2], reg.left);
        right = resolve(given.back(), reg.right);
        check_frames();
    }

  private:
    // The frame is the leading axes that the cells leave over. Shapes 2 3 and 2 4 with cells of
    // rank 1 have frames of length 2 and agree. An empty frame means a single cell, which goes
    // with all cells of the other argument.
    void check_frames() const {
        const auto rank = [](const slot& s) { return s->is_array() ? s->rank() : 0; };
        const unsigned left_frame = rank(reg.left) - left, right_frame = rank(reg.right) - right;
        if (left_frame == 0 || right_frame == 0) return;
        if (left_frame != right_frame) err_signal(err::rank);
        if (!std::equal(reg.left->shape(), reg.left->shape() + left_frame, reg.right->shape()))
            err_signal(err::length, msg::it_either_left_right_frames_match);
    }
};

void enclose_cells(unsigned rank) { // of the right argument, in its place
    if (reg.right->is_array() && reg.right->rank() > rank) {
        prim_enclose_trailing(rank);
        reg.right.take(reg.result);
    } else {
        prim_enclose_in_slot(reg.right);
    }
}

} // namespace

action op_cells_start() {
    const code_cell* cell = reg.function.as<code_cell>();
    if (!exec_is_function(cell->left)) err_signal(err::syntax);
    // The ranks are settled for both arguments before either is enclosed, because enclosing
    // changes the shapes they are worked out from.
    const cell_ranks ranks(cell->right);
    enclose_cells(ranks.right);
    if (!reg.left.empty()) {
        // enclose_cells works on the right register, so the left argument visits it and goes back.
        std::swap(reg.left.value, reg.right.value);
        enclose_cells(ranks.left);
        std::swap(reg.left.value, reg.right.value);
    }
    code_cell* const each = op_new_code_cell(held::immediate(token::each));
    // The operand is shared out before the old cell is released, which may have been its last
    // holder.
    each->left = pock_share(reg.function.as<code_cell>()->left);
    pock_release(reg.function);
    reg.function = each;
    pock_push_frame(token::rank_operator, 0, 0);
    PASS_ON(exec_apply_function(false));
    return op_cells_resume();
}

action op_cells_resume() {
    si_drop_top();
    if (reg.result.empty()) return action::act_none;
    reg.right.take(reg.result);
    prim_mix();
    return action::act_none;
}

} // namespace zalvor
