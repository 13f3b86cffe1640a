/*
 * Compares cells, picks from them and searches them without cutting them out. Each entry point
 * first tests whether it can deal with the ranks and types, and may convert the arguments in their
 * registers. It then makes reg.result and fills it, mostly in a loop that finds its positions from
 * the number of the cell. An argument that is the same for all cells has a step of 0 there and is
 * read again each time. After false the caller uses the operand, and the arguments may by then
 * have another element type.
 */
#include "operators/fast/rank_search.h"

#include "arrays/runs.h"
#include "arrays/search/match.h"
#include "arrays/select/index.h"
#include "codes/err.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "operators/operands/whole_arrays.h"
#include "scalar/first_index.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cmath>

namespace zalvor {

namespace {

using enum element_type;

// ---- ≡ ----

template <class Test> void write_bits(std::uint8_t* bits, word count, Test test) {
    for (word first = 0; first < count; first += 8) {
        const word n = std::min<word>(8, count - first);
        // The first answer goes to the highest bit, and a last byte that isn't full is padded with
        // zeros: 1 0 1 becomes 101, shifted by 5 to 10100000.
        unsigned byte = 0;
        for (word i = 0; i < n; ++i) byte = byte << 1 | test(first + i);
        *bits++ = std::uint8_t(byte << (8 - n));
    }
}

// A cell can begin at any byte, where reading a Unit through a pointer could be misaligned; memcpy
// may read from there.
template <class Unit> Unit load(const std::uint8_t* from) {
    Unit unit;
    std::memcpy(&unit, from, sizeof unit);
    return unit;
}

// A short cell is covered by two units, one from each end. An argument without a frame has a step of 0.
void op_rank_match_bits(word count, word bytes, word left_step, word right_step, bool negate, std::uint8_t* bits) {
    const std::uint8_t *const left = reg.left->data(), *const right = reg.right->data();
    if (bytes > 2 * sizeof(word))
        return write_bits(bits, count, [=](word i) {
            return (std::memcmp(left + i * left_step, right + i * right_step, bytes) == 0) != negate;
        });
    const auto by_units = [=]<class Unit>(Unit) {
        // The second unit ends with the cell and may overlap the first: 6 bytes are read as 4 from
        // byte 0 and 4 from byte 2. This needs a unit no longer than the cell and at least half as
        // long, which the tests below ensure by going from the widest unit down. The cell must
        // have at least one byte, or last would wrap.
        write_bits(bits, count, [=, last = bytes - sizeof(Unit)](word i) {
            const std::uint8_t *const a = left + i * left_step, *const b = right + i * right_step;
            // Both ends are compared without a branch between them.
            return ((load<Unit>(a) == load<Unit>(b)) & (load<Unit>(a + last) == load<Unit>(b + last))) != negate;
        });
    };
    if (bytes >= sizeof(std::uint64_t)) return by_units(std::uint64_t());
    if (bytes >= sizeof(std::uint32_t)) return by_units(std::uint32_t());
    if (bytes >= sizeof(std::uint16_t)) return by_units(std::uint16_t());
    by_units(std::uint8_t());
}

// ---- ⌷ ----

void index_first_cell_axis(const cell_view& right) { // by the same positions in every cell
    // An empty list selects its whole axis, so only the cell's first axis is indexed: for shape 2
    // 3 4 with cells of rank 2 this is X[;i;].
    index_lists lists;
    while (lists.size() < reg.right->rank()) lists.add();
    lists[right.frame_rank].take(reg.left);
    reg.left.take(reg.right);
    idx_select(lists, word(quad_io()));
}

// Of each cell the major cell that its own index names.
void pick_major_cells(const cell_view& right) {
    const word length = right.cell_shape()[0], origin = word(quad_io());
    word shape[max_rank];
    // The inner copy runs first and returns the end of the frame, where the outer one puts the
    // cell's axes without the first: frame 5 and cells of 3 4 give 5 4.
    std::copy_n(right.cell_shape() + 1, right.rank - 1, std::copy_n(right.shape, right.frame_rank, shape));
    pocket* const result = pock_new_shaped(reg.result, reg.right->element(), reg.right->rank() - 1, shape);
    const word items = pock_shape_count(right.rank - 1, right.cell_shape() + 1);
    const auto position = [=, indices = reg.left->data<std::int32_t>()](word i) {
        // An index below the origin wraps to a huge word, so the one comparison catches both ends.
        const word index = word(std::int64_t(indices[i])) - origin;
        if (index >= length) err_signal(err::index);
        // Major cells are counted through the whole array: with length 3, index 1 from 0 in cell 2
        // is at 7.
        return i * length + index;
    };
    // All indexes are checked first: an INDEX ERROR halfway would free items of the result that nobody has counted yet.
    for (word i = 0; i < right.cells; ++i) position(i);
    item_place to(result);
    const word bits = items << to.log2_bits;
    // Major cells as large as a unit are moved by plain assignment. For other sizes, or parts of a
    // byte, the loop below copies runs of items; there the place in the result is made once and
    // relies on items_copy to move it on.
    const bool has_unit = bits % 8 == 0 && with_unit(bits / 8, [&]<class Unit>(Unit) {
                              const Unit* const from = reg.right->data<Unit>();
                              Unit* const out = result->data<Unit>();
                              for (word i = 0, n = right.cells; i < n; ++i) out[i] = from[position(i)];
                          });
    for (word i = 0; !has_unit && i < right.cells; ++i) {
        item_place from(reg.right.get(), position(i) * items);
        items_copy(to, from, items);
    }
    // An empty nested array still holds one item as its prototype. It is put in before
    // items_share, so that it is counted like the copied ones.
    if (result->is_nested() && result->item_count() == 0) result->items()[0] = reg.right->items()[0];
    items_share(result);
    pock_simplify(reg.result);
}

// ---- ⍳ ----

bool op_tolerant_equal(double x, double y, double tolerance) {
    // Equal infinities need the first test, as their difference is not a number. With a tolerance
    // of 0.01, 100 and 101 are equal, since 1 is no more than 1.01.
    return x == y || std::fabs(x - y) <= tolerance * std::max(std::fabs(x), std::fabs(y));
}

// find(first item of the row, position of the sought item) answers from 0.
template <class Find> void search_rows(const cell_view& rows, Find find) {
    // The result must already be int32 with one item for each row. A scalar right argument is
    // sought in every row. If find fails it gives the row's length, so with origin 1 and rows of 4
    // the answer is 5.
    std::int32_t* const out = reg.result->data<std::int32_t>();
    const word step = reg.right->rank() != 0, origin = word(quad_io());
    for (word i = 0; i < rows.cells; ++i) out[i] = std::int32_t(origin + find(i * rows.items, i * step));
}

// Both arguments are read as T, so their types must have been unified before.
template <class T, class Equal> void search_items(const cell_view& rows, Equal equal) {
    search_rows(rows,
                [=, n = rows.items, items = reg.left->data<T>(), sought = reg.right->data<T>()](word row, word at) {
                    word i = 0;
                    while (i < n && !equal(items[row + i], sought[at])) ++i;
                    return i;
                });
}

// The start of the row is given in bits, as rows needn't begin at a byte.
void op_rank_index_bits(const cell_view& rows) {
    search_rows(rows, [&](word row, word at) {
        return pock_find_bit(reg.left->data(), row, rows.items, bit_at(reg.right->data(), at));
    });
}

// Brings both arguments to one type for the search. Nested arrays are accepted only together and
// need no conversion.
bool unify_for_search() {
    if (reg.left->is_nested() || reg.right->is_nested()) return reg.left->is_nested() && reg.right->is_nested();
    // A scalar 0 or 1 is made a bit to suit boolean rows, so these needn't be widened. The data
    // are read as unsigned bytes, so a negative int8 fails the test.
    const bool one_bit = reg.right->rank() == 0 && reg.right->element() == int8 && *reg.right->data() <= 1;
    if (reg.left->element() == boolean && one_bit) pock_convert_checked(reg.right, boolean);
    if (op_unify_exact_types()) return true;
    // Real types without an exact common one meet in float64, where the comparison is tolerant;
    // decimal arithmetic excludes this.
    if (!op_has_real_items(reg.left.get()) || !op_has_real_items(reg.right.get()) || decimal_arithmetic()) return false;
    pock_coerce_slot(reg.left, float64);
    pock_coerce_slot(reg.right, float64);
    return true;
}

} // namespace

bool op_rank_match(bool negate, const cell_view& left, const cell_view& right) {
    const cell_view& frame = left.frame_rank != 0 ? left : right;
    // Cells of different shapes can't match, so the answer is the same for the whole frame: 0 for
    // ≡ and 1 for ≢.
    if (!left.has_cell_shape_of(right)) {
        op_fill_bits(negate, frame.frame_rank, frame.shape);
        return true;
    }
    if (frame.cells == 0 || frame.items == 0 || !reg.left->is_plain() || !reg.right->is_plain()) return false;
    const word left_step = left.frame_rank != 0 ? frame.items : 0, right_step = right.frame_rank != 0 ? frame.items : 0;
    // Bit cells whose length isn't a multiple of 8 begin inside a byte and can't be compared as
    // bytes. If one argument isn't boolean, this relies on a common type of whole bytes.
    const bool whole_bytes = frame.items % 8 == 0 || reg.left->element() != boolean || reg.right->element() != boolean;
    const bool by_bytes = whole_bytes && op_unify_exact_types();
    if (!by_bytes && !scal_can_find_first(token::equal, reg.left->element(), reg.right->element())) return false;

    std::uint8_t* const bits = pock_new_shaped(reg.result, boolean, frame.frame_rank, frame.shape)->data();
    if (by_bytes) {
        // Uses the type after unifying: 3 items of int32 are 3 × 32 bits, or 12 bytes.
        const auto bytes = [](word items) { return items << info_of(reg.left->element()).log2_bits >> 3; };
        op_rank_match_bits(frame.cells, bytes(frame.items), bytes(left_step), bytes(right_step), negate, bits);
        return true;
    }
    write_bits(bits, frame.cells, [&, tolerance = quad_ct()](word i) {
        const item_run a{reg.left->element(), reg.left->data(), i * left_step};
        const item_run b{reg.right->element(), reg.right->data(), i * right_step};
        // The search is for the first pair that is not equal; the cell's length as its answer
        // means that there is none, so the cells match.
        return (scal_find_first(token::equal, false, a, b, frame.items, tolerance) == frame.items) != negate;
    });
    return true;
}

bool op_rank_squad(const cell_view& left, const cell_view& right) {
    if (left.rank != 0 || !reg.left->is_numeric()) return false;
    // A scalar cell has no axis to index. With a frame this is signalled at once; a lone scalar is
    // left to the operand.
    if (right.rank == 0) {
        if (right.frame_rank != 0) err_signal(err::rank);
        return false;
    }
    if (left.frame_rank == 0 || right.frame_rank == 0) {
        index_first_cell_axis(right);
        return true;
    }
    // Squeezed first, whole numbers kept in a wider type can still pass as int32. An empty left
    // argument passes with any numeric type, as no index is read from it.
    pock_squeeze(reg.left.get());
    if (reg.left->element() > int32 && left.cells != 0) return false;
    pock_coerce_slot(reg.left, int32);
    pick_major_cells(right);
    return true;
}

bool op_rank_index_of(const cell_view& left, const cell_view& right) {
    // The limit keeps the answer for an absent item, the origin plus the row's length, within
    // int32.
    if (left.rank != 1 || left.frame_rank == 0 || right.rank != 0 || left.items >= INT32_MAX) return false;
    if (reg.left->item_count() == 0 || !unify_for_search()) return false;
    pock_new_shaped(reg.result, int32, left.frame_rank, left.shape);
    const element_type type = reg.left->element();
    switch (type) {
    case boolean: op_rank_index_bits(left); break;
    case nested: search_items<held>(left, prim_match_values); break;
    case float64:
        search_items<double>(
            left, [tolerance = quad_ct()](double x, double y) { return op_tolerant_equal(x, y, tolerance); });
        break;
    default:
        with_unit(info_of(type).bytes, [&]<class Unit>(Unit) {
            if constexpr (std::is_integral_v<Unit>) search_items<Unit>(left, std::equal_to<>());
        });
    }
    // The search writes int32, so the final type can be set only now.
    if (rank_tuning_switches & (type == boolean ? rank_floats_for_bits : rank_floats_for_others))
        pock_coerce_slot(reg.result, float64);
    else
        pock_squeeze(reg.result.get());
    return true;
}

} // namespace zalvor
