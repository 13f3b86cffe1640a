/*
 * Moves values between levels of nesting, from reg.right to reg.result. Enclosing and splitting
 * first transpose the chosen axes to the end, so that each cell is one unbroken run of items, and
 * then share prim_enclose_trailing. Mixing goes the other way: cell_shape measures the items,
 * mix_items lays each into a cell of that common shape, and a transpose follows if the axis
 * register asks for one. Steps that chain engines move reg.result back to reg.right in between.
 * Pointers into arrays are fetched again after an allocation, which may move the blocks.
 */
#include "arrays/nest.h"

#include "arrays/mixed.h"
#include "arrays/prototypes.h"
#include "arrays/runs.h"
#include "arrays/select/selassi.h"
#include "arrays/takedrop.h"
#include "arrays/transpose.h"
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/values/fastacc.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "scalar/axis.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cmath>

namespace zalvor {

namespace {

using enum element_type;

// One cell stands for all when there are no cells, or nothing in them.
void enclose_empty_cells(unsigned frame_rank, const word* shape, unsigned axes) {
    if (reg.right->is_nested() && !reg.right->items()[0]->is_array()) { // a namespace, of which no other is to be made
        const temp_entry prototype{pock_share(reg.right->items()[0])};
        pocket* const cell = pock_new_shaped(reg.result, nested, axes, shape + frame_rank);
        // Even a cell without items has one slot, for its prototype.
        for (word i = 0, slots = std::max<word>(cell->item_count(), 1); i < slots; ++i)
            cell->items()[i] = pock_share(prototype.value);
    } else {
        prim_reshape_to(axes, shape + frame_rank);
    }
    // The cell, as a scalar, is then spread over the frame. A 0 3 argument enclosed along its last
    // axis gives an empty vector whose prototype has 3 fills; a 2 0 argument gives 2 empty
    // vectors.
    prim_enclose_in_slot(reg.result);
    reg.right.take(reg.result);
    prim_reshape_to(frame_rank, shape);
}

} // namespace

void prim_enclose_trailing(unsigned axes) {
    // Enclosing simple scalars changes nothing, so with no axes a simple array is its own result.
    if (axes == 0 && !reg.right->is_nested()) return reg.result.take(reg.right);
    const unsigned rank = reg.right->rank(), frame_rank = rank - axes;
    if (frame_rank == 0) {
        prim_enclose_in_slot(reg.right);
        return reg.result.take(reg.right);
    }
    word shape[max_rank];
    std::copy_n(reg.right->shape(), rank, shape);
    if (reg.right->item_count() == 0) return enclose_empty_cells(frame_rank, shape, axes);

    const word cells = pock_shape_count(frame_rank, shape), size = pock_shape_count(axes, shape + frame_rank);
    const element_type type = reg.right->element();
    pock_new_shaped(reg.result, nested, frame_rank, shape);
    for (word i = 0; i < cells; ++i) {
        pocket* const made = pock_new(type, axes, size);
        std::copy_n(shape + frame_rank, axes, made->shape());
        // The frame axes come first, so cell i starts at item i × size: with shape 2 3 4 and two
        // axes, cell 1 starts at item 12.
        item_place to(made), from(reg.right.get(), i * size);
        items_copy(to, from, size);
        held cell = made;
        if (type == nested) {
            // The items now belong to two arrays, so their references are counted before anything
            // may release them. A cell cut from a nested array may hold only simple scalars, and
            // simplifying may put another block into the entry.
            items_share(made);
            temp_entry simplified{cell};
            pock_simplify(simplified);
            cell = simplified.give();
        }
        reg.result->items()[i] = cell;
    }
}

action prim_enclose_axis() {
    if (!reg.right->is_array()) {
        if (!ns_is_reference(reg.right.value)) err_signal(err::domain);
        unsigned none[max_rank];
        op_axis_list(none, 0);
        reg.result.take(reg.right);
        return action::act_none;
    }
    const unsigned rank = reg.right->rank();
    unsigned axes[max_rank], to[max_rank];
    const unsigned count = op_axis_list(axes, rank), mask = op_axis_mask(count, axes);
    bool in_place = true;
    // The listed axes go last in the order listed, and the others keep their order in front.
    // Counted from 0, axis 0 of rank 3 gives to = 2 0 1. The list 2 1 needs a transpose too, as
    // the order within a cell counts.
    for (unsigned i = 0; i < count; ++i) {
        to[axes[i]] = rank - count + i;
        in_place &= axes[i] == rank - count + i;
    }
    for (unsigned i = 0, next = 0; i < rank; ++i)
        if (!(mask >> i & 1)) to[i] = next++;
    if (!in_place) {
        prim_transpose_axes(to);
        reg.right.take(reg.result);
    }
    prim_enclose_trailing(count);
    return action::act_none;
}

action prim_split() {
    if (selassi_is_proxy(reg.right)) err_signal(err::syntax);
    if (!reg.right->is_array() || reg.right->rank() == 0) {
        if (!reg.right->is_array() && !ns_is_reference(reg.right.value)) err_signal(err::domain);
        reg.axis.release();
        prim_enclose_in_slot(reg.right);
        reg.result.take(reg.right);
        return action::act_none;
    }
    const unsigned rank = reg.right->rank(), axis = prim_axis_single(rank, true);
    if (axis != rank - 1) {
        // A 2 3 matrix split along its first axis becomes 3 2 here, and then 3 items of length 2.
        prim_move_axes_last(axis, 1);
        reg.right.take(reg.result);
    }
    prim_enclose_trailing(1);
    return action::act_none;
}

void prim_first() {
    if (selassi_is_proxy(reg.right)) return selassi_first();
    if (!reg.right->is_array()) return reg.result.take(reg.right);
    if (reg.right->is_nested() && reg.right->item_count() == 0) {
        temp_entry fill{prim_fill_item(reg.right)};
        // The fill of a nested array is a scalar around the wanted item. The temporary entry gives
        // up that scalar on return, so the item needs a reference of its own.
        return reg.result.set(fill->is_nested() ? pock_share(fill->items()[0]) : fill.give());
    }
    reg.result.set(pock_item_at(reg.right, 0));
}

bool idx_items_all_simple(const pocket* array) {
    if (!array->is_nested()) return true;
    const held* const items = array->data<held>();
    // An empty nested array is judged by the prototype in its first slot.
    return std::all_of(items, items + std::max<word>(array->item_count(), 1),
                       [](held item) { return !item->is_array() || item->is_simple_scalar(); });
}

action prim_nest() {
    // Thus 1 2 3 is enclosed, while (1 2)(3 4) passes unchanged.
    if (reg.right->is_array() && !reg.right->is_simple_scalar() && idx_items_all_simple(reg.right.get()))
        prim_enclose_in_slot(reg.right);
    reg.result.take(reg.right);
    return action::act_none;
}

void prim_item_lengths(word of_scalars) {
    // Only ≢¨x comes here with a simple argument: each of its items has length 1.
    if (!reg.right->is_array()) return reg.result.set(pock_bool_one());
    if (!reg.right->is_nested()) {
        pocket* const made = pock_new_like(reg.result, boolean, reg.right);
        return pock_fill_bits(made->data(), 0, true, made->item_count());
    }
    const auto length_of = [=](held item) {
        return item->is_array() && item->rank() != 0 ? item->shape()[0] : of_scalars;
    };
    const word count = reg.right->item_count();
    const held* items = reg.right->data<held>();
    // One length above INT32_MAX makes the whole result float64.
    const bool large = std::any_of(items, items + count, [&](held item) { return length_of(item) > INT32_MAX; });
    pocket* const made = pock_new_like(reg.result, large ? float64 : int32, reg.right);
    items = reg.right->data<held>();
    if (large)
        std::transform(items, items + count, made->data<double>(), length_of);
    else
        std::transform(items, items + count, made->data<std::int32_t>(), length_of);
}

namespace {

// What the items of the argument have in common: each fits a cell of this shape.
struct cell_shape {
    // types has one bit for each element type found; a namespace counts as a scalar of type
    // nested.
    unsigned rank = 0, lowest_rank = max_rank, types = 0;
    word lengths[max_rank];
    bool alike = true; // no item needs fills

    // An empty array is measured by its prototype. Axes are matched from the last, and an item
    // counts as length 1 along the leading axes it lacks, which is why those start at 1 and the
    // rest at 0. Items of shapes 3 and 2 4 begin with 1 0, pass 1 3 and end at 2 4.
    explicit cell_shape(const pocket* array) {
        const held* const items = array->data<held>();
        const word count = std::max<word>(array->item_count(), 1);
        for (word i = 0; i < count; ++i) {
            const unsigned r = items[i]->is_array() ? items[i]->rank() : 0;
            rank = std::max(rank, r);
            lowest_rank = std::min(lowest_rank, r);
            types |= 1u << unsigned(items[i]->is_array() ? items[i]->element() : nested);
        }
        alike = rank == lowest_rank;
        std::fill_n(lengths, rank, word(0));
        std::fill_n(lengths, rank - lowest_rank, word(1));
        if (rank == 0) return;
        for (word i = 0; i < count; ++i) {
            if (!items[i]->is_array()) continue;
            const unsigned r = items[i]->rank();
            for (unsigned a = 0; a < r; ++a) {
                word& length = lengths[rank - r + a];
                // The first item only sets the lengths; unequal ranks have cleared the flag
                // already.
                if (i != 0 && length != items[i]->shape()[a]) alike = false;
                length = std::max(length, items[i]->shape()[a]);
            }
        }
    }
};

// Where the items' axes go: for each axis of the mixed array, its place in the result. False when they stay last.
bool read_mix_axes(unsigned (&to)[max_rank], unsigned outer, unsigned inner) {
    pock_require_array(reg.axis, why::invalid_axis);
    if (reg.axis->rank() > 1) err_signal(err::rank, why::invalid_axis);
    if (reg.axis->item_count() == 1) {
        const double axis = facc_axis_number() - quad_io(), nearest = std::nearbyint(axis);
        const bool whole = std::fabs(axis - nearest) <= facc_near_integer_tolerance;
        // A fractional axis puts the items' axes between two outer ones. With 2 outer axes, 1
        // inner and 0.5 counted from 0, first is 1 and to becomes 0 2 1: the last outer axis makes
        // room.
        const double first = whole ? nearest : std::ceil(axis);
        if (first == outer) return false;
        if (first < 0) err_signal(err::domain, why::invalid_axis);
        if (first > outer) err_signal(err::rank, why::invalid_axis);
        for (unsigned i = 0; i < outer; ++i) to[i] = i < first ? i : i + inner;
        for (unsigned i = 0; i < inner; ++i) to[outer + i] = unsigned(first) + i;
        return true;
    }
    if (!reg.axis->is_numeric() && reg.axis->item_count() != 0) err_signal(err::domain, why::invalid_axis);
    if (reg.axis->item_count() != inner) err_signal(err::length, why::invalid_axis);
    unsigned axes[max_rank];
    op_axis_list(axes, outer + inner);
    const unsigned mask = op_axis_mask(inner, axes);
    std::copy_n(axes, inner, to + outer);
    // The outer axes take the places left free, in order: places 0 2 for two inner axes and one
    // outer give to = 1 0 2.
    for (unsigned i = 0, next = 0; i < outer; ++next)
        if (!(mask >> next & 1)) to[i++] = next;
    return true;
}

// Copies a simple item into its cell, row by row where its lengths are lower.
void put_item(cursor_acc& to, pocket* item, word cell, const cell_shape& cells) {
    cursor_acc from(item->element(), item->data());
    const unsigned rank = item->rank(), added = cells.rank - rank;
    const word count = item->item_count();
    to.seek(cell);
    // Items of full size, and single rows, are one run in the cell. Along leading axes that an
    // item lacks, it lies at index 0.
    if (cells.alike || rank < 2 || count == 0) return pock_convert_run(to, from, count);
    const word *const shape = item->shape(), run = shape[rank - 1];
    word index[max_rank] = {};
    for (;;) {
        // The row is placed by the lengths of the cell: row 1 of a 2 3 item in a 2 4 cell starts
        // at 1 × 4 + 0 = 4.
        word at = 0;
        for (unsigned a = 0; a < rank; ++a) at = at * cells.lengths[added + a] + index[a];
        to.seek(cell + at);
        pock_convert_run(to, from, run);
        unsigned a = rank - 1;
        // Counts up the indices of all but the last axis, carrying to the left; a carry out of the
        // first axis ends the copy.
        for (; a != 0 && ++index[a - 1] == shape[a - 1]; --a) index[a - 1] = 0;
        if (a == 0) return;
    }
}

// The item with fills of its own kind up to the lengths of a cell.
void extend_item(temp_entry& item, const cell_shape& cells) {
    td_request request;
    request.axes = (1u << cells.rank) - 1;
    std::copy_n(cells.lengths, cells.rank, request.amount);
    // The take engine works on the same registers as the mix under way, so their contents wait
    // here and are put back afterwards.
    temp_entry right, result;
    right.take(reg.right);
    result.take(reg.result);
    reg.right.take(item);
    prim_take_drop_core(false, request, td_new_axes::in_front);
    item.take(reg.result);
    reg.right.take(right);
    reg.result.take(result);
}

void mix_items() {
    const cell_shape cells(reg.right.get());
    const unsigned outer = reg.right->rank(), rank = outer + cells.rank;
    if (rank > max_rank) err_signal(err::limit, why::rank_of_result_would_exceed_maximum);
    unsigned to[max_rank];
    const bool transposed = reg.axis && read_mix_axes(to, outer, cells.rank);

    word shape[max_rank];
    std::copy_n(reg.right->shape(), outer, shape);
    std::copy_n(cells.lengths, cells.rank, shape + outer);
    const element_type type = pock_common_type(cells.types);
    const word size = pock_shape_count(cells.rank, cells.lengths);
    const word count = pock_new_shaped(reg.result, type, rank, shape)->item_count();
    if (type == nested) {
        // A result without items needs one pass, which gives it the prototype of the first item.
        const word items = count == 0 ? 1 : reg.right->item_count();
        for (word i = 0; i < items; ++i) {
            temp_entry item{pock_share(reg.right->items()[i])};
            // If a namespace is here and the items are alike, the cells have rank 0 and size 1, so
            // it goes straight into its place.
            if (!item->is_array() && cells.alike) {
                reg.result->items()[i * size] = item.give();
                continue;
            }
            if (!item->is_array()) prim_enclose_in_slot(item);
            if (!cells.alike) extend_item(item, cells);
            if (count == 0)
                reg.result->items()[0] = prim_prototype(item);
            else
                pock_copy_items(reg.result, i * size, item, 0, size);
        }
        pock_simplify(reg.result);
    } else if (count != 0) {
        pocket* const made = reg.result.get(); // nothing allocates from here on
        // Fills go everywhere first, since put_item writes only as far as each item reaches.
        if (!cells.alike) {
            item_place all(made);
            items_fill(all, type, count);
        }
        cursor_acc to(type, made->data());
        for (word i = 0, n = reg.right->item_count(); i < n; ++i)
            put_item(to, reg.right->items()[i].get(), i * size, cells);
    }
    if (!transposed) return;
    reg.right.take(reg.result);
    prim_transpose_axes(to);
}

} // namespace

void prim_mix() {
    if (selassi_is_proxy(reg.right)) err_signal(err::syntax);
    if (reg.right->is_array() && reg.right->is_nested()) return mix_items();
    if (!reg.right->is_array() && !ns_is_reference(reg.right.value)) err_signal(err::domain);
    if (reg.axis) {
        unsigned unused[max_rank];
        // A simple array has no inner axes to place, but the axis is still checked.
        read_mix_axes(unused, reg.right->is_array() ? reg.right->rank() : 0, 0);
        reg.axis.release();
    }
    reg.result.take(reg.right);
}

namespace {

action mix() {
    prim_mix();
    return action::act_none;
}
action first() {
    if (reg.axis) err_signal(err::syntax);
    prim_first();
    return action::act_none;
}

} // namespace

// Below ⎕ML 2 this one mixes and its twin takes the first item; from 2 on they change places.
action prim_mix_or_first() { return quad_ml() < 2 ? mix() : first(); }
action prim_first_or_mix() { return quad_ml() < 2 ? first() : mix(); }

} // namespace zalvor
