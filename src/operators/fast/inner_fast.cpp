/*
 * Works out f.g where f is ∧ or ∨ and g is a comparison. op_inner_compare first tries to match
 * whole rows for ∧.= and ∨.≠, which are each other's negation, and otherwise looks in each row for
 * the first item that settles the answer. The first way has to decline before it changes an
 * argument, because the second reads the same registers with the same product_layout.
 */
#include "operators/fast/inner_fast.h"

#include "arrays/transpose.h"
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/values/pockutil.h"
#include "operators/fast/outer_fast.h"
#include "operators/fast/rank_search.h"
#include "operators/operands/whole_arrays.h"
#include "scalar/first_index.h"
#include "scalar/scal.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

namespace {

// Many short rows are better compared all at once.
bool op_inner_compare_search(bool all, unsigned comparison, const product_layout& p) {
    constexpr word long_row = 64;
    // With one column the right argument is a single run of items from place 0. The items of
    // several columns would lie interleaved.
    if (p.columns != 1 || (p.rows != 1 && p.length < long_row)) return false;
    if (!scal_can_find_first(comparison, reg.left->element(), reg.right->element())) return false;
    const auto holds = [&, tolerance = quad_ct()](word row) {
        const item_run left{reg.left->element(), reg.left->data(), row * p.length, p.left_length != p.length};
        const item_run right{reg.right->element(), reg.right->data(), 0, p.right_length != p.length};
        // What settles the answer is a 0 for ∧ and a 1 for ∨. If the search reaches p.length there
        // is none, which means 1 for ∧ and 0 for ∨.
        return (scal_find_first(comparison, !all, left, right, p.length, tolerance) == p.length) == all;
    };
    if (p.rank == 0) {
        reg.result.set(pock_bool(holds(0)));
        return true;
    }
    std::uint8_t* const bits = pock_new_shaped(reg.result, element_type::boolean, p.rank, p.shape)->data();
    for (word row = 0; row < p.rows; ++row) set_bit_at(bits, row, holds(row));
    return true;
}

bool is_floating(const slot& s) { return info_of(s->element()).floating; }

// Rows that match get the same number, and so do the columns that match them.
bool op_inner_index_model(bool negate, const product_layout& p) {
    constexpr word worth_a_search = 16;
    if (std::min(p.rows, p.columns) < worth_a_search) return false;
    // Tolerant equality isn't transitive, so numbers that are merely close can't stand for one and
    // the same row.
    if ((is_floating(reg.left) || is_floating(reg.right)) && scal_mode_in_force().tolerance != 0) return false;
    prim_move_axes_last(0, 1);
    reg.right.take(reg.result);
    const word shape[] = {p.rows, p.length};
    op_reshape(reg.left, std::size(shape), shape);
    // The right argument comes first, as both searches need the old rows on the left. With origin
    // 1 the rows ab, cd, ab become 1 2 1. A column ab becomes 1 and matches the first and third;
    // one found nowhere gets 4, which no row has.
    reg.right.set(op_compute(token::iota, reg.left, reg.right));
    reg.left.set(op_compute(token::iota, reg.left, reg.left));
    // The arguments have changed, so this must not decline. For simple numbers it never does.
    return op_outer_fast(held::immediate(negate ? token::not_equal : token::equal), p.rank, p.shape);
}

bool op_inner_and_equal(bool negate, const product_layout& p) {
    // A character never equals a number, so ∧.= is 0 throughout and ∨.≠ is 1. This holds only
    // because the inner axis isn't empty.
    if (reg.left->is_character() != reg.right->is_character()) {
        op_fill_bits(negate, p.rank, p.shape);
        return true;
    }
    if (p.left_length != p.right_length) return false;
    // Rows of bits all start on a whole byte only if their length is a multiple of 8: with 12, the
    // second one begins in the middle of a byte.
    const bool by_bytes = !is_floating(reg.left) && !is_floating(reg.right) &&
                          (reg.left->element() != element_type::boolean || p.length % 8 == 0);
    if (by_bytes && reg.left->rank() > 1 && reg.right->rank() == 1)
        return op_rank_match(negate, cell_view(reg.left, 1), cell_view(reg.right, 1));
    return op_inner_index_model(negate, p);
}

} // namespace

bool op_inner_compare(unsigned f, unsigned g, const product_layout& p) {
    if (f != token::and_ && f != token::or_) return false;
    const bool all = f == token::and_;
    if (g == (all ? token::equal : token::not_equal) && op_inner_and_equal(!all, p)) return true;
    return op_inner_compare_search(all, g, p);
}

product_layout::product_layout() {
    const pocket *left = reg.left.get(), *right = reg.right.get();
    const unsigned left_axes = left->rank() == 0 ? 0 : left->rank() - 1;
    if (left->rank() != 0) left_length = left->shape()[left_axes];
    if (right->rank() != 0) right_length = right->shape()[0];
    // Shapes 2 3 and 3 4 5 give 2 rows, 20 columns, length 3 and the result shape 2 4 5. The array
    // has room for the axes of both arguments, so the rank can be checked after they are written.
    for (unsigned i = 0; i < left_axes; ++i) rows = pock_mul_count(rows, shape[rank++] = left->shape()[i]);
    for (unsigned i = 1; i < right->rank(); ++i) columns = pock_mul_count(columns, shape[rank++] = right->shape()[i]);
    if (rank > max_rank) err_signal(err::limit, why::rank_of_result_would_exceed_maximum);
    if (left_length == right_length || left->item_count() == 1)
        length = right_length;
    else if (right->item_count() == 1)
        length = left_length;
    else
        err_signal(err::length, why::mismatched_left_and_right_argument_lengths);
}

} // namespace zalvor
