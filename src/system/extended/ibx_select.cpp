// Services of ⌶ from 9000 on that select and rearrange items. Most of each is a list of what it demands of its
// arguments (see ibx_args.h). Then, as a rule, a primitive does the work.
#include "arrays/mixed.h"
#include "arrays/nest.h"
#include "arrays/rotate.h"
#include "arrays/runs.h"
#include "arrays/select/index.h"
#include "arrays/shape.h"
#include "arrays/transpose.h"
#include "memory/values/squeeze.h"
#include "spaces/sysvars/quadvar.h"
#include "system/extended/ibx.h"
#include "system/extended/ibx_args.h"

namespace zalvor {

using namespace ibx;

namespace {

// Of the array on the left, by the indices on the right.
action select_along(unsigned axis, word origin) {
    index_lists lists;
    // Only the chosen axis gets a list. The others get an empty entry and are taken whole, as in
    // A[;;I] for the last of three axes.
    for (unsigned i = 0; i < reg.left->rank(); ++i) lists.add().share(i == axis ? reg.right.value : held{});
    idx_select(lists, origin);
    return action::act_none;
}

// Does the checks that select_along leaves to its callers, and returns the axis so that the call
// can be its argument and thus runs first.
unsigned checked_axis(bool last, std::uint32_t if_no_integers) {
    // The comma in the second case is there to make the demand for axes even though the answer is
    // 0 anyway.
    const unsigned axis = last ? left().with_axes()->rank() - 1 : (left().with_axes(), 0);
    // The indexed axis is replaced by the axes of the indices, so the result has the rank of both
    // arguments together less one.
    require(reg.left->rank() + reg.right->rank() - 1 <= max_rank, err::limit);
    const operand indices = right().of(integers, if_no_integers);
    // The upper end is excluded: with ⎕IO 1 an axis of length 4 takes 1 to 4.
    require(within(indices, quad_io(), quad_io() + std::int64_t(reg.left->shape()[axis])), err::index);
    return axis;
}

action reshape_scalar(type_set types) {
    const operand lengths = left();
    lengths.that(lengths->rank() < 2, err::rank).numeric();
    // The limit on the number of lengths has to be checked before the loop, which writes them into
    // an array of max_rank places.
    right().scalar().that(lengths.count() <= max_rank, err::limit).simple(err::nonce);
    word shape[max_rank];
    // An empty list of lengths is accepted whatever its type, and it makes the result a scalar.
    require(lengths.type() != boolean || lengths.count() == 0, err::nonce);
    for (word i = 0; i < lengths.count(); ++i) shape[i] = lengths.that(lengths.item(i) >= 0, err::domain).item(i);
    // Noted before the reshape so that the result can be stored in the scalar's own type.
    const element_type type = right().of(types).type();
    prim_reshape_to(unsigned(lengths.count()), shape);
    return stored_as(type);
}

} // namespace

action ibx_select_major_cells() {
    left().simple();
    return select_along(checked_axis(false, err::nonce), quad_io());
}

// Adds its own demands and leaves the rest to the general service. They run first, so their errors
// win over those of the general checks.
action ibx_bool_select_major_cells() {
    left().of({boolean}).with_axes();
    right().not_empty(err::domain);
    return ibx_select_major_cells();
}

action ibx_select_last_axis() {
    require(left().type() != boolean && right().type() != boolean);
    const unsigned axis = checked_axis(true, err::nonce);
    // Comes after checked_axis, so an index out of range is reported as such even when ⎕IO is 1.
    // From here on ⎕IO is 0, which is why the selection can use origin 0.
    left().that(quad_io() == 0, err::nonce).of(up_to_a_word, err::nonce);
    return select_along(axis, 0);
}

action ibx_bool_select_last_axis() {
    left().of({boolean});
    return select_along(checked_axis(true, err::domain), quad_io());
}

action ibx_bool_index() {
    left().of({boolean}).vector();
    // With a multiple of 8 indices the selected bits fill whole bytes.
    right().numeric().of({int32}, err::nonce).in_groups_of(8);
    // The indices count from 0 here, whatever ⎕IO is.
    return select_along(0, 0);
}

action ibx_index_by_lists() {
    const unsigned rank = left().with_axes()->rank();
    require(reg.right->rank() <= 1 && right().count() == rank, err::rank);
    index_lists lists;
    // One list for each axis: for a matrix, the items (1 2) and (3) select as A[1 2;3] does.
    for (unsigned i = 0; i < rank; ++i) {
        temp_entry& list = lists.add();
        list.set(pock_item_at(reg.right, i));
    }
    idx_select(lists, quad_io());
    return action::act_none;
}

action ibx_index_generator() {
    sole();
    return prim_index_generator();
}

action ibx_select_by_coordinates() {
    const operand points = left().with_axes(err::nonce).of(integers_or_bits, err::nonce);
    const word coordinates = points->shape()[points->rank() - 1];
    require(coordinates <= reg.right->rank(), err::length);
    // The result has the axes of the points without their last, followed by the axes of the right
    // argument that the coordinates don't reach.
    require(reg.right->rank() + points->rank() - 1 - coordinates <= max_rank, err::limit);
    points.not_empty(err::nonce);
    // The items run through the points one after another, so the remainder tells which axis a
    // coordinate belongs to. As an unsigned word, a coordinate below ⎕IO becomes huge, and the one
    // comparison covers both ends.
    for (word i = 0; i < points.count(); ++i)
        require(word(std::int64_t(points.item(i)) - quad_io()) < reg.right->shape()[i % coordinates], err::index);
    // The model joins the first q axes into one, turns each point into a single index along it and
    // selects cells. In an array of shape 3 4 with ⎕IO 0, the point 1 2 becomes 1 × 4 + 2 = 6.
    return by_model(9041, "{q←⊢/⍴⍺ ⋄ (⊂⎕IO+(q↑⍴⍵)⊥⍤1⊢⍺-⎕IO)⌷((×/q↑⍴⍵),q↓⍴⍵)⍴⍵}");
}

action ibx_enclose_cells() {
    left().scalar();
    pock_squeeze_slot(reg.left);
    const int rank = int(reg.right->rank()), wanted = left().of({boolean, int8}).item(0);
    // A negative number counts back from the rank, and what lies outside is clamped. For rank 3,
    // ¯1 means 2 trailing axes, 5 means 3 and ¯5 means 0.
    const int axes = std::clamp(wanted < 0 ? wanted + rank : wanted, 0, rank);
    if (axes == rank) return prim_enclose();
    right().not_empty(err::nonce);
    prim_enclose_trailing(unsigned(axes));
    return action::act_none;
}

action ibx_byte_reverse() {
    sole().of(one_byte).vector(err::domain).in_groups_of(4, err::domain);
    // The vector is reversed as a whole; the groups of four only restrict its length.
    return prim_reverse_last();
}

action ibx_matrix_transpose() {
    optional_selector();
    right().simple().of_rank(2).of(up_to_a_word);
    // The selector has been checked and has no further use, and the transpose is to run with a
    // single argument.
    reg.left.release();
    return prim_transpose();
}

action ibx_sliding_windows() {
    const std::int32_t width = left().of_length(1).item(0);
    const operand items = right().that(width != 0, err::domain).simple().vector();
    // A width one greater than the number of items is still allowed and gives no windows. The sign
    // is tested first because the cast would make a negative width huge.
    require(width > 0 && word(width) <= items.count() + 1, err::limit);
    const word shape[] = {items.count() + 1 - width, word(width)};
    // Windows of width 1 come back as a plain vector, for which only the first length in shape
    // counts.
    pocket* const windows = pock_new_shaped(reg.result, items.type(), width == 1 ? 1 : 2, shape);
    // The source moves on by one item per row and the result by a whole row: 1 2 3 4 with width 3
    // gives the rows 1 2 3 and 2 3 4.
    items_copy_rows(windows, width, reg.right.get(), 1, width, shape[0]);
    return action::act_none;
}

action ibx_vectors_to_columns() {
    const operand columns = sole().vector().of({nested}).not_empty();
    word rows = 0;
    for (word j = 0; j < columns.count(); ++j) {
        const slot item{columns->items()[j]};
        const operand column = operand(item).simple().of({int32}).vector();
        // The first column sets the number of rows, and the later ones must have the same length.
        rows = j == 0 ? column.count() : column.of_length(rows).count();
    }
    reg.result.set(pock_new_matrix(int32, rows, columns.count()));
    // Column j starts at item j of the result and goes on in steps of the number of columns, one
    // item at a time.
    for (word j = 0; j < columns.count(); ++j)
        items_copy_rows({reg.result.get(), j}, columns.count(), columns->items()[j].get(), 1, 1, rows);
    return action::act_none;
}

action ibx_items_catenable() {
    const std::span<held> items =
        sole().vector(err::nonce).of({nested}, err::nonce).not_empty(err::nonce).items<held>();
    // The lengths of all axes but the first. A scalar has no first axis to leave out and is
    // refused.
    const auto trailing = [](held item) {
        require(item.is_pocket() && item->is_array() && item->rank() != 0, err::nonce);
        return std::span(item->shape() + 1, item->rank() - 1);
    };
    // Comparing the spans compares the ranks too, as their sizes differ if the ranks do. Shapes 2
    // 3 and 5 3 fit together, 2 3 and 3 don't.
    for (const held item : items) require(std::ranges::equal(trailing(item), trailing(items[0])), err::nonce);
    return action::act_none; // and no result: only an error tells that they don't fit
}

action ibx_mix() {
    sole().of({nested}, err::nonce).not_empty(err::nonce);
    prim_mix();
    return action::act_none;
}

// This service and the next differ only in the types they take for the scalar.
action ibx_reshape_scalar_words() { return reshape_scalar(up_to_a_word); }
action ibx_reshape_scalar_memset() { return reshape_scalar(one_byte); }

} // namespace zalvor
