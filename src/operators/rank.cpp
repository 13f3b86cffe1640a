// f⍤k: the operand meets the cells of its arguments, the arrays that their last axes make.
#include "arrays/mixed.h"
#include "arrays/nest.h"
#include "codes/messages/general_messages.h"
#include "core/parse.h"
#include "memory/values/fastacc.h"
#include "memory/values/pockutil.h"
#include "operators/fast/rank_fast.h"
#include "operators/op.h"
#include "operators/operands/whole_arrays.h"
#include "scalar/scal.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

namespace {

unsigned rank_of(const slot& argument) { return argument->is_array() ? argument->rank() : 0; }

unsigned cell_rank(std::int32_t given, const slot& argument) { // a negative one counts the axes of the frame
    const std::int32_t rank = std::int32_t(rank_of(argument));
    return unsigned(given < 0 ? std::max(rank + given, 0) : std::min(given, rank));
}

void check_frames(rank_spec ranks) {
    const unsigned left = rank_of(reg.left) - ranks.left, right = rank_of(reg.right) - ranks.right;
    if (left == 0 || right == 0) return;
    if (left != right) err_signal(err::rank);
    if (!std::equal(reg.left->shape(), reg.left->shape() + left, reg.right->shape()))
        err_signal(err::length, why::frames_must_match_or_be_empty);
}

// One number serves all; of two the first is for the left argument, the second for the right one and for the only one;
// of three the first is for the only one.
rank_spec op_rank_resolve(held operand) {
    if (!facc_is_control_array(operand)) err_signal(err::domain);
    if (operand->rank() > 1) err_signal(err::rank);
    const word count = operand->item_count();
    std::int32_t given[3];
    if (count == 0 || count > std::size(given)) err_signal(err::length);
    if (facc_routine_for(facc_int32_kernels, operand)(given, operand->data(), count) == facc_status::not_whole)
        err_signal(err::domain);
    if (reg.left.empty()) return {.right = cell_rank(given[count == 2], reg.right)};
    const rank_spec ranks{cell_rank(given[count == 3], reg.left), cell_rank(given[count - 1], reg.right)};
    check_frames(ranks);
    return ranks;
}

void op_rank_enclose_cells(unsigned rank) { // of the right argument, in its place
    if (reg.right->is_array() && reg.right->rank() > rank) {
        prim_enclose_trailing(rank);
        reg.right.take(reg.result);
    } else {
        prim_enclose_in_slot(reg.right);
    }
}

held operand() { return exec_unwrapped(reg.function.as<code_cell>()->left); }

// The operand reaches all cells at once when it is applied to the whole array, perhaps with an axis.
action apply_whole() {
    held cell = std::exchange(reg.function, pock_share(operand()));
    pock_release(cell);
    return exec_apply_function(false);
}
action apply_along(unsigned axis) {
    reg.axis.set(pock_from_int(std::int32_t(axis) + quad_io()));
    return apply_whole();
}

// ⌽ ⊖ and the reductions and scans by scalar functions work along one axis of every cell: the last one, or the first.
enum class cell_axis { none, first, last };
cell_axis axis_of(held function) {
    if (function == held::immediate(token::reverse)) return cell_axis::last;
    if (function == held::immediate(token::reverse_first)) return cell_axis::first;
    if (!reg.right->is_plain() || reg.right->item_count() == 0) return cell_axis::none;
    for (const token::code code : {token::slash, token::slash_first, token::backslash, token::backslash_first})
        if (const code_cell* const cell = op_derived_by(function, code);
            cell && op_is_scalar_dyadic(exec_unwrapped(cell->left)))
            return code == token::slash || code == token::backslash ? cell_axis::last : cell_axis::first;
    return cell_axis::none;
}

// Scalar functions don't care about cells, once the arguments lie side by side.
bool reaches_all_cells(unsigned function, rank_spec ranks) {
    if (reg.left) return scal_is_dyadic(function) && op_rank_scalar_dyadic(ranks);
    return scal_is_monadic(function) || function == token::roll;
}

// g of (⊂g), ⊂⍤g or ⊂∘g, not counted; else empty.
held enclosed_function(held function) {
    if (!function.is_pocket() || function->kind() != pocket_class::code_cell) return {};
    const code_cell* const cell = function.as<code_cell>();
    if (exec_unwrapped(cell->left) != held::immediate(token::enclose)) return {};
    if (cell->type & code_cell::train) return cell->right.empty() ? cell->code : held{};
    const bool atop = cell->code.bits == token::rank_operator || (cell->code.bits == token::jot && reg.left.empty());
    return atop && exec_is_function(cell->right) ? cell->right : held{};
}

void make_each_of(held function) { // in the function register
    const held each = op_each_of(function);
    pock_release(reg.function);
    reg.function = each;
}

void enclose_cells(rank_spec ranks) {
    op_rank_enclose_cells(ranks.right);
    if (reg.left.empty()) return;
    std::swap(reg.left.value, reg.right.value);
    op_rank_enclose_cells(ranks.left);
    std::swap(reg.left.value, reg.right.value);
}

bool has_frame(rank_spec ranks) {
    return reg.right->rank() != ranks.right || (reg.left && reg.left->rank() != ranks.left);
}

action apply_cell_by_cell(rank_spec ranks) {
    enclose_cells(ranks);
    const held enclosed = enclosed_function(operand());
    if (enclosed.empty()) return op_apply_to_cells(reg.function.as<code_cell>()->left);
    make_each_of(enclosed); // mixing would only take away what ⊂ has added
    return exec_apply_function(false);
}

} // namespace

action op_rank_start() {
    if (!exec_is_function(reg.function.as<code_cell>()->left)) err_signal(err::syntax);
    const rank_spec ranks = op_rank_resolve(reg.function.as<code_cell>()->right);
    if (!reg.right->is_array() || (reg.left && !reg.left->is_array())) return apply_cell_by_cell(ranks);
    if (has_frame(ranks) && op_rank_fast(operand(), ranks)) return action::act_none;
    if (operand().is_immediate() && reaches_all_cells(unsigned(operand().bits), ranks)) return apply_whole();
    switch (reg.left || ranks.right == 0 ? cell_axis::none : axis_of(operand())) {
    case cell_axis::last: return apply_whole();
    case cell_axis::first: return apply_along(reg.right->rank() - ranks.right);
    default: return apply_cell_by_cell(ranks);
    }
}

bool op_rank_begin(held function, held ranks_given) {
    const rank_spec ranks = op_rank_resolve(ranks_given);
    if (has_frame(ranks) && op_rank_fast(exec_unwrapped(function), ranks)) return true;
    enclose_cells(ranks);
    return false;
}

void op_begin_cells(held function) {
    make_each_of(function);
    pock_push_frame<slots_frame>(token::rank_operator);
}

action op_apply_to_cells(held function) {
    op_begin_cells(function);
    PASS_ON(exec_apply_function(false));
    return op_rank_finish();
}

// Bytecode has called the function for the cells before this one. The token executor does the rest as an f¨, above a
// frame that joins the answers. Only ∘.g needs no such frame, since its answers stay items.
void op_cells_go_on_at(word index) {
    const code_cell* const cell = reg.function.as<code_cell>();
    const held code = cell->code;
    if (code == held::immediate(token::slash) || code == held::immediate(token::slash_first)) {
        make_each_of(cell->left);
        op_neighbours_go_on(unsigned(code.bits));
    } else if (code != held::immediate(token::product_dot))
        op_begin_cells(cell->left);
    op_each_go_on_at(index);
}

action op_rank_finish() {
    si_drop_top();
    if (reg.result.empty()) return action::act_none;
    reg.right.take(reg.result);
    prim_mix();
    reg.right.release(); // who goes on behind it begins with empty registers
    return action::act_none;
}

} // namespace zalvor
