// Idioms that ask about shapes and depths, select, sort, or join two scalar functions. Where one answers false, the
// phrase runs as it is written.
#include "arrays/enlist.h"
#include "arrays/nest.h"
#include "arrays/search/grade_sort.h"
#include "arrays/search/sets.h"
#include "arrays/search/where.h"
#include "arrays/select/index.h"
#include "core/exec.h"
#include "core/idioms/ideval.h"
#include "core/watch/aplmon.h"
#include "memory/constants.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "scalar/scal.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

namespace {

using enum element_type;

// An argument that is itself the answer is passed through pock_share first, since its register
// holds it too. The constant true lets a routine end in `condition && answer_is(...)`.
bool answer_is(held value) {
    reg.result.set(value);
    return true;
}
bool answer_is_truth(bool truth) { return answer_is(pock_bool(truth)); }

// The numbers 0 to 2 are served by shared constants, so that common ranks and truths need no new
// pocket; a rank of 3 makes a vector. The number must fit into eight signed bits.
bool answer_is_vector_of(unsigned small_number) {
    constexpr unsigned shared = constant::vector_2 - constant::vector_0;
    if (small_number <= shared) return answer_is(ws_constant(constant::vector_0 + small_number));
    const auto item = std::int8_t(small_number);
    return answer_is(pock_from_vector(int8, &item, 1));
}

// Below 2, ⎕ML makes ⊃ mean first; from 2 on it is ↑. With ⎕ML at 1 a phrase that needs `up` is
// therefore refused and runs as written.
bool is_in_force(first_glyph first) { return (quad_ml() < 2) == (first == first_glyph::disclose); }
bool has_items(const slot& array) { return array->item_count() != 0; }
// Goes by the element type alone and doesn't look at the items.
bool is_whole(const slot& array) { return array->is_plain() && pock_holds(int32, array->element()); }

// The handlers of these primitives run no APL code.
bool answer_is_from(handler primitive) {
    static_cast<void>(primitive());
    return true;
}

struct numbers_found {
    bool only = true, complex = false;
};

numbers_found find_numbers(held array) {
    numbers_found found;
    prim_dfs_leaves(array, [&](held leaf) {
        // Must end the walk at the first leaf that is no number, because the next numeric leaf
        // would set `only` to true again.
        found.only = leaf->is_numeric();
        found.complex |= found.only && leaf->element() == cmpx;
        return found.only;
    });
    return found;
}

// With ⍺ a boolean vector of exactly `count` items, ⍺/⍳count is where the ones are: 1 0 1/⍳3 gives
// 1 3 in origin 1. A single ⍺ that would have to be extended is refused. The left argument moves
// to the right register only after all checks, since a refusal must change nothing.
bool where_in_left_argument(word count) {
    if (!reg.left->is_plain() || reg.left->element() != boolean || reg.left->rank() != 1 ||
        reg.left->shape()[0] != count)
        return false;
    reg.right.take(reg.left);
    return answer_is_from(prim_where);
}

} // namespace

bool idiom_rank_of_shape() { return answer_is_vector_of(reg.right->rank()); }
bool idiom_rank_tally() { return answer_is(pock_from_int(std::int32_t(reg.right->rank()))); }
// The answer has one item for each axis, so only a vector fits the one-item answer.
bool idiom_zero_shape() { return reg.right->rank() == 1 && answer_is_vector_of(!has_items(reg.right)); }
bool idiom_zero_rank() { return answer_is_vector_of(reg.right->rank() == 0); }
bool idiom_zero_depth() { return answer_is_truth(reg.right->is_simple_scalar()); }
// An array of rank 0 is either a simple scalar, of depth 0, or encloses something, which makes it
// deeper than 1.
bool idiom_depth_one() { return reg.right->rank() == 0 ? answer_is_truth(false) : idiom_depth_zero_or_one(); }
bool idiom_depth_zero_or_one() { return answer_is_truth(idx_items_all_simple(reg.right.get())); }
// For an empty array has_items is false, so `empty` itself comes out: true for 0∊⍴, false for
// ~0∊⍴.
bool idiom_null(bool empty) { return answer_is_truth(has_items(reg.right) != empty); }

bool idiom_first_axis_empty(bool empty) {
    // A scalar counts as empty here: its shape has no items, and the first of an empty numeric
    // vector is 0.
    return is_in_force(first_glyph::disclose) &&
           answer_is_truth((reg.right->rank() == 0 || reg.right->shape()[0] == 0) == empty);
}

bool idiom_upper_right(first_glyph first) {
    if (!is_in_force(first) || !has_items(reg.right) || reg.right->rank() == 0) return false;
    // Reversing brings the end of the first row to the front: item 2 of a 2 by 3 matrix, counted
    // from 0. Empty arrays are refused above, as there is no item to take.
    return answer_is(pock_item_at(reg.right, reg.right->shape()[reg.right->rank() - 1] - 1));
}

bool idiom_lower_right(first_glyph first) {
    return is_in_force(first) && has_items(reg.right) &&
           answer_is(pock_item_at(reg.right, reg.right->item_count() - 1));
}

bool idiom_first_lengths(first_glyph first) {
    if (!is_in_force(first) || !reg.right->is_nested() || reg.right->rank() != 1 || !has_items(reg.right)) return false;
    prim_item_lengths(0);
    return true;
}

bool idiom_transpose_vectors(first_glyph first) {
    const auto is_nested_vector = [](held h) { return h->is_nested() && h->rank() == 1 && h->shape()[0] != 0; };
    // The order matters: the first item is looked at only when the argument is known to be a
    // nested vector that isn't empty.
    if (!is_in_force(first) || !is_nested_vector(reg.right.value) || !is_nested_vector(reg.right->items()[0]))
        return false;
    const word rows = reg.right->shape()[0], columns = reg.right->items()[0]->shape()[0];
    const auto is_row = [=](held h) { return is_nested_vector(h) && h->shape()[0] == columns; };
    // Rows of unequal length would be filled up by the mix, so they are left to the phrase. Two
    // rows of three items become three vectors of two.
    if (!std::all_of(reg.right->items(), reg.right->items() + rows, is_row)) return false;
    temp_entry all{pock_new(nested, 1, columns)};
    for (word j = 0; j < columns; ++j) {
        // Both new pockets stay in temp_entry, and the rows are reached through the register each
        // time, because a pocket may move at an allocation.
        temp_entry column{pock_new(nested, 1, rows)};
        for (word i = 0; i < rows; ++i) column->items()[i] = pock_share(reg.right->items()[i]->items()[j]);
        pock_simplify(column);
        all->items()[j] = column.give();
    }
    return answer_is(all.give());
}

// Leaves the result register empty, which is right only where nobody takes a result.
bool idiom_sink() { return !exec_needs_result(); }
bool idiom_left() { return reg.left && answer_is(pock_share(reg.left.value)); }
bool idiom_right() { return answer_is(pock_share(reg.right.value)); }
bool idiom_zero() { return answer_is(pock_bool_zero()); }

bool idiom_pair() {
    if (!reg.left) return false;
    reg.result.set(pock_new(nested, 1, 2));
    reg.result->items()[0] = pock_share(reg.left.value);
    reg.result->items()[1] = pock_share(reg.right.value);
    // Two simple scalars must become a simple vector, so 3{⍺⍵}4 is the same as 3 4.
    pock_simplify(reg.result);
    return true;
}

bool idiom_is_count() {
    return is_whole(reg.right) && reg.right->rank() <= 1 && reg.right->item_count() == 1 &&
           pock_item_int(reg.right.get(), 0, -1) >= 0;
}
bool idiom_is_vector() { return reg.right->rank() == 1; }

bool idiom_slash_iota() {
    return idiom_is_count() && where_in_left_argument(word(pock_item_int(reg.right.get(), 0, 0)));
}
bool idiom_slash_iota_rho() { return idiom_is_vector() && where_in_left_argument(reg.right->shape()[0]); }

bool idiom_pick_each_enclose() {
    if (!idiom_is_vector() || !is_whole(reg.left) || !has_items(reg.left)) return false;
    // Single numbers that each pick from one vector amount to ⍵[⍺]: 3 1⊃¨⊂'abc' is 'ca' in origin
    // 1. The array to select from goes left and the indices go right.
    std::swap(reg.left.value, reg.right.value);
    idx_select_cells(word(quad_io()));
    return true;
}

bool idiom_matrix_iota() {
    const auto has_rows = [](const slot& s) { return s && s->is_plain() && s->rank() == 2 && has_items(s); };
    // Rows of different widths are left to the phrase.
    return has_rows(reg.left) && has_rows(reg.right) && reg.left->shape()[1] == reg.right->shape()[1] &&
           answer_is_from(prim_index_of);
}

bool idiom_round() {
    if (!reg.right->is_plain() || reg.right->element() != float64 || reg.right->rank() == 0 || decimal_arithmetic())
        return false;
    return answer_is_from([] { return scal_monadic(scal_round_half); });
}

// For real numbers the two functions one after the other are as exact as one. But the monitor, while it runs, is to
// count them as one.
bool idiom_suits_euler() {
    const numbers_found found = find_numbers(reg.right.value);
    return found.only && (found.complex || aplmon_active);
}

bool idiom_euler() {
    const numbers_found found = find_numbers(reg.right.value);
    // Refuses real numbers even where idiom_suits_euler has agreed for the monitor's sake; the
    // phrase then runs as written.
    if (!found.only || !found.complex) return false;
    // In two steps π would be rounded before the power is taken, and *○0J1, which is ¯1, would
    // keep a tiny imaginary part.
    return answer_is_from([] { return reg.left.empty() ? scal_monadic(scal_exp_pi) : scal_dyadic(scal_exp_pi); });
}

bool idiom_sort(grade_direction direction, unsigned rank) {
    // any_rank is 0 but doesn't stand for scalars: it takes every rank except 0.
    const bool rank_fits = rank == any_rank ? reg.right->rank() != 0 : reg.right->rank() == rank;
    if (!reg.right->is_plain() || !rank_fits || !has_items(reg.right)) return false;
    sort_cells(direction);
    return true;
}

} // namespace zalvor
