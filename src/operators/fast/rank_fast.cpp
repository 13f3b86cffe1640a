/*
 * Carries out a function on the cells of whole arrays, by one primitive along shifted axes, by a
 * reshape, or by a loop over the items where they lie. op_rank_fast chooses the routine from a
 * direct-function idiom or from the token of a primitive. The arguments and the result travel in
 * the registers; a cell_view refers to the slot itself but holds a copy of the shape, which stays
 * usable after the slot has changed. Tests that can answer false come before the steps that
 * rearrange the arguments, because the operand is then called on them. op_rank_scalar_dyadic just
 * lays the arguments out and leaves the function to its caller.
 */
#include "operators/fast/rank_fast.h"

#include "arrays/cat.h"
#include "arrays/nest.h"
#include "arrays/replicate.h"
#include "arrays/search/grade_sort.h"
#include "arrays/takedrop.h"
#include "arrays/transpose.h"
#include "codes/err.h"
#include "memory/values/fastacc.h"
#include "memory/values/items.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "operators/fast/rank_search.h"
#include "operators/operands/operand_body.h"
#include "operators/operands/whole_arrays.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cstring>
#include <numeric>

namespace zalvor {

namespace {

// A frame, and the axes that are put behind it.
class framed_shape {
    // Frame and cell can have up to max_rank axes each, and a joint adds one more. The lengths are
    // collected first and tested with is_possible afterwards.
    word lengths[2 * max_rank + 1];

  public:
    // Counts the lengths in use, and may exceed max_rank until is_possible has been asked.
    unsigned rank;

    explicit framed_shape(const cell_view& of) : rank(of.frame_rank) { std::copy_n(of.shape, rank, lengths); }
    framed_shape& add(word length) { return add(&length, 1); }
    // Nothing is checked here; the caller keeps within the room of lengths.
    framed_shape& add(const word* more, unsigned count) {
        std::copy_n(more, count, lengths + rank);
        rank += count;
        return *this;
    }
    const word* data() const { return lengths; }
    bool is_possible() const { return rank <= max_rank; }
};

// An argument without a frame is repeated for every cell, a cell of one item for every item of the new cells. Scalars
// are left to the primitive, which extends them.
void spread(const cell_view& side, const framed_shape& to) {
    if (side.array->rank() == 0) return;
    const unsigned frame_rank = side.frame_rank;
    // In an argument with a frame, a cell of one item is stretched over the new cell: a b c with
    // the new shape 3 4 has times 4 and becomes aaaabbbbcccc. In the other cases times is 1, and
    // the items are run through in their order.
    const bool single_items = frame_rank != 0 && side.items == 1;
    const word times = single_items ? pock_shape_count(to.rank - frame_rank, to.data() + frame_rank) : 1;
    op_repeat_items(side.array, times, to.rank, to.data());
}

// Answers false before it touches the argument, so the operand can still be called. The new shape
// may hold fewer items than the array: ⌹ makes its empty result from a right argument that can
// have items.
bool reshape_right(const framed_shape& to) {
    if (!to.is_possible()) return false;
    op_reshape(reg.right, to.rank, to.data());
    reg.result.take(reg.right);
    return true;
}

// ---- Monadic ----

bool op_rank_ravel_table(bool table, const cell_view& right) {
    framed_shape shape(right);
    // One axis is kept for ⍪ on cells that have axes; the lengths of the others are multiplied
    // into one. With cells of rank 3 in 2 3 4 5, ravel gives 2 60 and table gives 2 3 20.
    const unsigned kept = table && right.rank != 0;
    if (table) shape.add(kept ? right.cell_shape()[0] : 1);
    return reshape_right(shape.add(pock_shape_count(right.rank - kept, right.cell_shape() + kept)));
}

// Reverses the cell's axes and leaves those of the frame in place: for rank 4 with cells of rank
// 2, the list begins 0 1 3 2.
bool op_rank_transpose(const cell_view& right) {
    unsigned to[max_rank];
    std::iota(to, to + max_rank, 0u);
    std::reverse(to + right.frame_rank, to + right.frame_rank + right.rank);
    prim_transpose_axes(to);
    return true;
}

// ---- Dyadic ----

// The cells as they are joined: with the joint's axis, where they lack it.
framed_shape joined_shape(const cell_view& frame, const cell_view& side, const cell_view& other, bool first) {
    // Two scalar cells are joined as vectors of one item, hence the 1.
    const unsigned rank = std::max({side.rank, other.rank, 1u});
    framed_shape shape(frame);
    if (side.rank == rank) return shape.add(side.cell_shape(), rank);
    // A scalar cell borrows the other cell's lengths without the joint's, which is its first or
    // its last. Beside a cell of 3 4 it becomes 1 4 when joined along the first axis, and 3 1
    // along the last.
    const word* const other_axes = side.rank == 0 ? other.cell_shape() + first : side.cell_shape();
    return first ? shape.add(1).add(other_axes, rank - 1) : shape.add(other_axes, rank - 1).add(1);
}

// Joins along the first or last axis of the cells. Cells that both have axes may differ in rank by
// one at most; empty arguments are left to the operand.
bool op_rank_catenate(bool first, const cell_view& left, const cell_view& right) {
    const auto [lower, higher] = std::minmax(left.rank, right.rank);
    if (reg.left->item_count() == 0 || reg.right->item_count() == 0 || (lower != 0 && higher - lower > 1)) return false;
    const cell_view& frame = left.frame_rank != 0 ? left : right;
    const framed_shape left_shape = joined_shape(frame, left, right, first);
    // Both new shapes have the same rank, so testing the left one will do.
    if (!left_shape.is_possible()) return false;
    // Scalar cells are laid side by side along a new axis behind the frame: two arguments of shape
    // 5 give 5 2.
    if (higher == 0) {
        prim_catenate_axis(frame.frame_rank, true);
        return true;
    } // laminated, without copies
    spread(left, left_shape);
    spread(right, joined_shape(frame, right, left, first));
    // The joint is the first axis behind the frame, or the last one of all.
    prim_catenate_axis(first ? frame.frame_rank : left_shape.rank - 1, false);
    return true;
}

// Fills and prototypes of a nested array come from its first item, which is another one in each cell.
bool op_rank_take_drop(bool drop, const cell_view& right) {
    if (reg.left->item_count() > right.rank) return false;
    td_request request;
    // The amounts belong to the cell's leading axes, so they are counted on from the frame. For
    // ¯2↓⍤1 on a matrix, axis is 1, both masks become 2 and amount[1] is 2.
    unsigned axis = right.frame_rank;
    for (const std::int64_t n : pock_ints(reg.left)) {
        // The sign is removed in words, as the least 64-bit integer has no positive counterpart.
        const word amount = n < 0 ? 0 - word(n) : word(n), length = right.shape[axis];
        // With nested rows of 5 items, 5↑ is done here, while 0↑, 6↑ and 5↓ go to the operand.
        if (reg.right->is_nested() && (drop ? amount >= length : amount == 0 || amount > length)) return false;
        request.axes |= 1u << axis;
        request.negative |= unsigned(n < 0) << axis;
        request.amount[axis++] = amount;
    }
    prim_take_drop_core(drop, request, td_new_axes::never);
    return true;
}

// Turns the left argument, which places the axes of one cell, into a list for the whole array. The
// frame's axes stay, and the cell's are moved up behind them: 2 1⍉⍤2 with origin 1 and one frame
// axis is converted to 1 0, and the list becomes 0 2 1. A left argument that can't be converted,
// or has another length than the cell's rank, is left to the operand.
bool op_rank_transpose_dyadic(const cell_view& right) {
    unsigned to[max_rank];
    unsigned* const cell_axes = to + right.frame_rank;
    const auto convert = facc_routine_for(facc_index_kernels, reg.left.value);
    if (!convert || reg.left->item_count() != right.rank ||
        convert(cell_axes, reg.left->data(), right.rank, std::uint32_t(quad_io()), right.rank) !=
            facc_status::converted)
        return false;
    std::iota(to, cell_axes, 0u);
    for (unsigned a = 0; a < right.rank; ++a) cell_axes[a] += right.frame_rank;
    prim_transpose_axes(to);
    return true;
}

// The axis is counted in the whole array, not in the cell.
bool replicate(unsigned axis) {
    if (reg.right->is_nested()) return false;
    prim_replicate_expand(axis, false);
    return true;
}

// The left argument says the same for every cell.
bool apply_along_cells(unsigned function, const cell_view& left, const cell_view& right) {
    // The primitive takes one list for the whole array, so a left argument with a frame, which has
    // another list for each cell, can't be used.
    if (left.frame_rank != 0 || left.rank > 1 || !reg.left->is_numeric()) return false;
    // Scalar cells have no axis to work along; for / the axis computed below would lie before the
    // cell.
    if (right.rank == 0 || reg.right->item_count() == 0) return false;
    switch (function) {
    case token::up: return op_rank_take_drop(false, right);
    case token::down: return op_rank_take_drop(true, right);
    case token::transpose: return op_rank_transpose_dyadic(right);
    case token::slash: return replicate(right.frame_rank + right.rank - 1);
    case token::slash_first: return replicate(right.frame_rank);
    default: return false;
    }
}

// 9 11○⍤1 0: complex numbers are their two parts already.
bool split_complex(const cell_view& left, const cell_view& right) {
    constexpr std::int32_t real_part = 9, imaginary_part = 11;
    // The result has one axis more than the argument, so there must be room for it.
    if (right.rank != 0 || reg.right->element() != element_type::cmpx || reg.right->rank() == max_rank) return false;
    if (left.frame_rank != 0 || left.rank != 1 || left.items != 2) return false;
    if (pock_item_float(reg.left.get(), 0, 0) != real_part || pock_item_float(reg.left.get(), 1, 0) != imaginary_part ||
        reg.left->element() == element_type::cmpx)
        return false;
    const framed_shape shape = framed_shape(right).add(2);
    pocket* const parts = pock_new_shaped(reg.result, element_type::float64, shape.rank, shape.data());
    // A complex item is two floats, the real part first, so a plain copy of 3 items fills a result
    // of shape 3 2.
    std::memcpy(parts->data(), reg.right->data(), right.cells * sizeof(complex_value));
    return true;
}

// Where there is no cell ⌹ doesn't run: a matrix of fills is singular.
bool op_rank_domino_shape(const cell_view* left, const cell_view& right) {
    const cell_view& frame = left && left->frame_rank != 0 ? *left : right;
    if (frame.cells != 0) return false;
    // No cell will be passed to the operand, so the errors in type, rank and length are signalled
    // here, in this order.
    if (!reg.right->is_numeric() || (left && !reg.left->is_numeric())) err_signal(err::domain);
    if (right.rank > 2 || (left && left->rank > 2)) err_signal(err::rank);
    // A missing axis counts as 1: a vector is one column, a scalar a single item.
    const auto length = [](const cell_view& v, unsigned axis) { return axis < v.rank ? v.cell_shape()[axis] : 1; };
    const word rows = length(right, 0);
    if ((left && length(*left, 0) != rows) || rows < length(right, 1)) err_signal(err::length);
    framed_shape shape(frame);
    // A right cell of 5 3 gives 3 5 by itself, and 3 2 with a left cell of 5 2. A vector on the
    // right adds no axis for its column.
    if (right.rank == 2) shape.add(length(right, 1));
    if (left ? left->rank == 2 : right.rank != 0) shape.add(left ? length(*left, 1) : rows);
    return reshape_right(shape);
}

// ---- Direct functions ----

template <class T> void sort_rows_as(grade_direction direction, word length) {
    // The rows are sorted in place, so another holder of the same array must not be sharing it.
    pock_unshare(reg.right);
    reg.result.take(reg.right);
    for (T *row = reg.result->data<T>(), *const end = row + reg.result->item_count(); row != end; row += length) {
        std::sort(row, row + length);
        if (direction == grade_direction::down) std::reverse(row, row + length);
    }
}

// Setting up the sort of whole arrays would cost more than comparing a few items.
bool sort_short_rows(grade_direction direction, word length) {
    constexpr word longest = 64;
    // Longer rows, and types not listed below, take the path that sorts cell by cell.
    if (length > longest) return false;
    switch (reg.right->element()) {
    case element_type::int8: sort_rows_as<std::int8_t>(direction, length); return true;
    case element_type::int16: sort_rows_as<std::int16_t>(direction, length); return true;
    case element_type::int32: sort_rows_as<std::int32_t>(direction, length); return true;
    case element_type::float64: sort_rows_as<double>(direction, length); return true;
    // Characters are compared unsigned, so codes from 128 on come after the others.
    case element_type::wchar8: sort_rows_as<std::uint8_t>(direction, length); return true;
    default: return false;
    }
}

// Answers only for cells of the rank that the idiom sorts. Short rows are sorted in place;
// otherwise each cell is copied out, sorted and copied back to its position.
bool op_rank_sort_cells(grade_direction direction, unsigned rank, const cell_view& right) {
    if (right.rank != rank || !reg.right->is_plain() || reg.right->item_count() == 0) return false;
    if (rank == 1 && sort_short_rows(direction, right.items)) return true;
    // The whole array leaves its register, because sort_cells expects the single cell there.
    temp_entry array{reg.right.give()}, sorted;
    pock_new_like(sorted, array->element(), array);
    // The step can't be 0, as empty arrays have been turned away; otherwise this loop wouldn't
    // end.
    for (word first = 0, end = array->item_count(); first < end; first += right.items) {
        pock_new_shaped(reg.right, array->element(), rank, right.cell_shape());
        pock_copy_items(reg.right, 0, array, first, right.items);
        sort_cells(direction);
        pock_copy_items(sorted, first, reg.result, 0, right.items);
        reg.result.release();
    }
    reg.result.take(sorted);
    return true;
}

// Gives each position of the frame a pair, the enclosed left cell and the enclosed right one. Five
// cells make a result of shape 5 2.
bool op_rank_pair_cells(const cell_view& left, const cell_view& right) {
    const unsigned frame_rank = std::max(left.frame_rank, right.frame_rank);
    if (reg.left->item_count() == 0 || reg.right->item_count() == 0) return false;
    for (const cell_view* const side : {&right, &left}) { // each in turn in the right-argument register
        // After the first turn the enclosed right cells wait in reg.left while the left argument
        // is in reg.right. The second turn exchanges them again, so both end on their own side,
        // which the order of the pair depends on.
        prim_enclose_trailing(side->rank);
        reg.right.take(reg.left);
        reg.left.take(reg.result);
    }
    prim_catenate_axis(frame_rank, true);
    return true;
}

bool apply_idiom(idiom which, rank_spec ranks) {
    const cell_view right(reg.right, ranks.right);
    // With a left argument the sorting idioms don't apply, and the answer is false.
    if (reg.left) return which == idiom::pair && op_rank_pair_cells(cell_view(reg.left, ranks.left), right);
    switch (which) {
    case idiom::sort_up_vector: return op_rank_sort_cells(grade_direction::up, 1, right);
    case idiom::sort_down_vector: return op_rank_sort_cells(grade_direction::down, 1, right);
    case idiom::sort_up_matrix: return op_rank_sort_cells(grade_direction::up, 2, right);
    case idiom::sort_down_matrix: return op_rank_sort_cells(grade_direction::down, 2, right);
    default: return false;
    }
}

// ---- Primitives ----

bool monadic(unsigned function, const cell_view& right) {
    // Comes before the test for empty nested arrays, since for an empty frame it signals the
    // DOMAIN ERROR itself.
    if (function == token::domino) return op_rank_domino_shape(nullptr, right);
    if (reg.right->is_nested() && reg.right->item_count() == 0) return false;
    switch (function) {
    case token::comma: return op_rank_ravel_table(false, right);
    case token::table: return op_rank_ravel_table(true, right);
    case token::transpose: return op_rank_transpose(right);
    case token::enclose: prim_enclose_trailing(right.rank); return true;
    // Each cell is its own result, so the argument is handed over whole.
    case token::left_tack:
    case token::right_tack: reg.result.take(reg.right); return true;
    default: return false;
    }
}

// The flags tell related functions apart: negation for ≢, the first axis for ⍪. What isn't listed
// is tried as a function whose left argument serves all cells alike.
bool dyadic(unsigned function, const cell_view& left, const cell_view& right) {
    switch (function) {
    case token::depth: return op_rank_match(false, left, right);
    case token::tally: return op_rank_match(true, left, right);
    case token::comma: return op_rank_catenate(false, left, right);
    case token::table: return op_rank_catenate(true, left, right);
    case token::iota: return op_rank_index_of(left, right);
    case token::squad: return op_rank_squad(left, right);
    case token::domino: return op_rank_domino_shape(&left, right);
    case token::circle: return split_complex(left, right);
    default: return apply_along_cells(function, left, right);
    }
}

} // namespace

// Takes the last cell_rank axes as the cell and the rest as the frame. A cell_rank above the
// array's rank would make the unsigned frame_rank wrap. Shape 2 3 4 with cell_rank 1 has 6 cells
// of 4 items; without a frame there is one cell.
cell_view::cell_view(slot& array, unsigned cell_rank)
    : array(array), rank(cell_rank), frame_rank(array->rank() - cell_rank) {
    std::copy_n(array->shape(), array->rank(), shape);
    cells = pock_shape_count(frame_rank, shape);
    items = pock_shape_count(rank, cell_shape());
}

// The ranks are compared first, so no length is read past the other cell's axes.
bool cell_view::has_cell_shape_of(const cell_view& other) const {
    return rank == other.rank && std::equal(cell_shape(), cell_shape() + rank, other.cell_shape());
}

// An idiom is settled by apply_idiom alone, even if that answers false. Otherwise the operand must
// be immediate, and its bits are the token.
bool op_rank_fast(held operand, rank_spec ranks) {
    if (const std::optional<idiom> which = op_direct_idiom(operand)) return apply_idiom(*which, ranks);
    if (!operand.is_immediate()) return false;
    const unsigned function = unsigned(operand.bits);
    const cell_view right(reg.right, ranks.right);
    return reg.left ? dyadic(function, cell_view(reg.left, ranks.left), right) : monadic(function, right);
}

// Cells conform when they have the same shape or when one of them has a single item. Five cells of
// one item against one cell of 3 4 are both laid out as 5 3 4.
bool op_rank_scalar_dyadic(rank_spec ranks) {
    const cell_view left(reg.left, ranks.left), right(reg.right, ranks.right);
    if (left.items != 1 && right.items != 1 && !left.has_cell_shape_of(right)) return false;
    // The shape comes from the cell that hasn't just one item. If both have one, the higher rank
    // wins: a scalar beside a cell of 1 1 gives 1 1.
    const cell_view& cell = left.items != 1 || (right.items == 1 && left.rank >= right.rank) ? left : right;
    const framed_shape shape = framed_shape(left.frame_rank != 0 ? left : right).add(cell.cell_shape(), cell.rank);
    if (!shape.is_possible()) return false;
    spread(left, shape);
    spread(right, shape);
    return true;
}

} // namespace zalvor
