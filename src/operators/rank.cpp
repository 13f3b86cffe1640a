// f⍤k: the operand meets the cells of its arguments, the arrays that their last axes make.
#include "arrays/mixed.h"
#include "arrays/nest.h"
#include "core/parse.h"
#include "memory/values/fastacc.h"
#include "memory/values/pockutil.h"
#include "operators/op.h"
#include "scalar/scal.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

namespace {

// One number serves all; of two the first is for the left argument, the second for the right one and for the only one.
struct cell_ranks {
    unsigned left = 0, right = 0;

    explicit cell_ranks(held operand) {
        if (!facc_is_control_array(operand)) err_signal(err::domain);
        if (operand->rank() > 1) err_signal(err::rank);
        const word count = operand->item_count();
        std::int32_t given[3];
        if (count == 0 || count > std::size(given)) err_signal(err::length);
        if (facc_routine_for(facc_int32_kernels, operand)(given, operand->data(), count) == facc_status::not_whole)
            err_signal(err::domain);
        const auto resolve = [](std::int64_t r, const slot& argument) {
            const std::int64_t rank = argument->is_array() ? argument->rank() : 0;
            return unsigned(r < 0 ? std::max<std::int64_t>(rank + r, 0) : std::min(r, rank));
        };
        if (reg.left.empty()) {
            right = resolve(count == 3 ? given[0] : given[count - 1], reg.right);
            return;
        }
        left = resolve(count == 1 ? given[0] : given[count - 2], reg.left);
        right = resolve(given[count - 1], reg.right);
        check_frames();
    }

  private:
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

held operand_of(held cell) { return exec_unwrapped(cell.as<code_cell>()->left); }

// The function reaches all cells at once when it is applied to the whole array, perhaps with an axis.
action apply_whole(held function) {
    function = pock_share(function);
    std::swap(reg.function, function);
    pock_release(function);
    return exec_apply_function(false);
}
action apply_along(held function, unsigned axis) {
    reg.axis.set(pock_from_int(std::int32_t(axis) + quad_io()));
    return apply_whole(function);
}

// Every item of a scalar function's result comes from one item of each argument: these are laid out side by side.
bool spread_scalar(const cell_ranks& ranks) {
    struct side {
        slot& at;
        unsigned rank, frame;
        word cell, frame_cells;
        side(slot& s, unsigned cell_rank) : at(s), rank(cell_rank), frame(s->rank() - cell_rank) {
            frame_cells = pock_shape_count(frame, s->shape());
            cell = pock_shape_count(rank, s->shape() + frame);
        }
        const word* cell_shape() const { return at->shape() + frame; }
    };
    if (!reg.left->is_plain() || !reg.right->is_plain()) return false;
    const side left(reg.left, ranks.left), right(reg.right, ranks.right);
    if (left.cell * left.frame_cells * right.cell * right.frame_cells == 0) return false;
    const bool same_shape =
        left.rank == right.rank && std::equal(left.cell_shape(), left.cell_shape() + left.rank, right.cell_shape());
    if (left.cell != 1 && right.cell != 1 && !same_shape) return false;
    const side& frame = left.frame != 0 ? left : right;
    const side& cells = left.cell != 1 || (right.cell == 1 && left.rank >= right.rank) ? left : right;
    const unsigned rank = frame.frame + cells.rank;
    if (rank > max_rank) return false;
    word shape[2 * max_rank];
    std::copy_n(cells.cell_shape(), cells.rank, std::copy_n(frame.at->shape(), frame.frame, shape));
    const word cell = cells.cell;
    const auto spread = [&](const side& s) {
        if (s.cell == 1 && s.frame != 0 && cell != 1) return op_repeat_items(s.at, cell, rank, shape);
        temp_entry array{s.at.give()}, right_argument{reg.right.give()};
        reg.right.take(array);
        prim_reshape_to(rank, shape);
        reg.right.take(right_argument);
        s.at.take(reg.result);
    };
    spread(left);
    spread(right);
    return true;
}

// Functions for which no cell needs to be cut out. act_none with an empty result: not here.
action apply_fast(held function, const cell_ranks& ranks) {
    const bool plain = reg.right->is_plain();
    const unsigned rank = reg.right->is_array() ? reg.right->rank() : 0, first = rank - ranks.right;
    if (!reg.left.empty()) {
        if (function.is_immediate() && scal_is_dyadic(unsigned(function.bits)) && spread_scalar(ranks))
            return apply_whole(function);
        return action::act_none;
    }
    if (function.is_immediate()) {
        if (scal_is_monadic(unsigned(function.bits)) && plain && reg.right->item_count() != 0)
            return apply_whole(function);
        if (ranks.right == 0) return action::act_none;
        if (function.bits == token::reverse) return apply_whole(function);
        if (function.bits == token::reverse_first) return apply_along(function, first);
        return action::act_none;
    }
    // f/ and f⌿ of scalar functions
    if (function->kind() != pocket_class::code_cell || function->type & code_cell::train || ranks.right == 0 ||
        !plain || reg.right->item_count() == 0 || !op_is_scalar_dyadic(operand_of(function)))
        return action::act_none;
    switch (function.as<code_cell>()->code.bits) {
    case token::slash:
    case token::backslash: return apply_whole(function);
    case token::slash_first:
    case token::backslash_first: return apply_along(function, first);
    default: return action::act_none;
    }
}

} // namespace

action op_cells_start() {
    const code_cell* cell = reg.function.as<code_cell>();
    if (!exec_is_function(cell->left)) err_signal(err::syntax);
    const cell_ranks ranks(cell->right);
    PASS_ON(apply_fast(exec_unwrapped(reg.function.as<code_cell>()->left), ranks));
    if (!reg.result.empty()) return action::act_none;
    enclose_cells(ranks.right);
    if (!reg.left.empty()) {
        std::swap(reg.left.value, reg.right.value);
        enclose_cells(ranks.left);
        std::swap(reg.left.value, reg.right.value);
    }
    return op_apply_to_cells(reg.function.as<code_cell>()->left);
}

action op_apply_to_cells(held function) {
    temp_entry operand{pock_share(function)};
    code_cell* const each = op_new_code_cell(held::immediate(token::each));
    each->left = operand.give();
    pock_release(reg.function);
    reg.function = each;
    pock_push_frame<slots_frame>(token::rank_operator);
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
