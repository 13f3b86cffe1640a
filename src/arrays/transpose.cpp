/*
 * Permutes the axes of an array and takes diagonals, by working out for each result axis how far
 * apart its items lie in the source. That list of lengths and steps shrinks to as few axes as
 * possible, and its form picks the route: a mere reshape, swaps in place, or a gather into a new
 * array. The gather peels off the innermost run, moves a pair of axes as a matrix and walks over
 * the axes that remain.
 */
#include "arrays/transpose.h"

#include "arrays/mixed.h"
#include "arrays/runs.h"
#include "arrays/select/selassi.h"
#include "codes/err.h"
#include "kernels/kern_table.h"
#include "memory/heap/long_work.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <numeric>

namespace zalvor {

namespace {

// An axis of the result: neighbours along it lie `step` items apart in the source, `place` items in the result.
struct strided_axis {
    word length, step, place = 0;
};

// The reordering with the fewest axes: those of length 1 say nothing, and neighbours that stay together are one.
struct reordering {
    unsigned rank = 0;
    strided_axis axis[max_rank];

    // Axes must come outermost first. A source of shape 2 3 4 whose axes go to 1 2 0 gives lengths
    // 4 2 3 with steps 1 12 4; since 12 is 4×3, the last two merge into length 6, step 4, and a 4
    // by 6 matrix is left.
    void append(strided_axis a) {
        if (a.length == 1) return;
        if (rank != 0 && axis[rank - 1].step == a.step * a.length) {
            axis[rank - 1] = {axis[rank - 1].length * a.length, a.step};
            return;
        }
        axis[rank++] = a;
    }
    bool keeps_order() const { return rank == 0 || (rank == 1 && axis[0].step == 1); }

    // Items that stay neighbours move as one: how many.
    word take_run() { return axis[rank - 1].step == 1 ? axis[--rank].length : 1; }

    // `item` is the distance between neighbours along the last axis: lengths 4 6 with item 1 get
    // places 6 and 1.
    void find_places(word item) {
        for (unsigned a = rank; a-- != 0; item *= axis[a].length) axis[a].place = item;
    }

    // Takes out the axis along which the source is read best.
    strided_axis take_nearest() {
        // With no second axis, as for the diagonal of a matrix, the caller gets a single row; its
        // step of 0 keeps it off the routes for step 1.
        if (rank == 0) return {1, 0, 0};
        strided_axis* const nearest = std::min_element(
            axis, axis + rank, [](const strided_axis& a, const strided_axis& b) { return a.step < b.step; });
        const strided_axis found = *nearest;
        std::copy(nearest + 1, axis + rank--, nearest);
        return found;
    }

    // Calls body(place in the result, item of the source) for every combination.
    template <class Body> void for_each(Body body) const {
        // Counts like an odometer, last axis fastest. An axis that is through gives back its
        // length times its step before the next one outwards moves on. Without any axes the body
        // runs once.
        word index[max_rank] = {}, place = 0, source = 0;
        for (;;) {
            body(place, source);
            unsigned a = rank;
            for (; a != 0; --a) {
                const strided_axis& x = axis[a - 1];
                place += x.place;
                source += x.step;
                if (++index[a - 1] < x.length) break;
                place -= x.length * x.place;
                source -= x.length * x.step;
                index[a - 1] = 0;
            }
            if (a == 0) return;
        }
    }
};

template <class Unit> void gather_matrix(Unit* to, const Unit* from, strided_axis rows, strided_axis columns) {
    // Neighbours down a result column are neighbours in the source, so this is a plain
    // transposition of columns.length source rows, columns.step apart.
    if (rows.step == 1) {
        constexpr word side = 4096; // some milliseconds, and few narrow rests, which take longer
        const auto transpose = kernels::kern_table.transpose[std::countr_zero(sizeof(Unit))];
        ws_work_on();
        if (rows.length <= side && columns.length <= side)
            return transpose(to, rows.place, from, columns.step, columns.length, rows.length);
        for (word j = 0; j < columns.length; j += side)
            for (word i = 0; i < rows.length; i += side, ws_work_on())
                transpose(to + i * rows.place + j, rows.place, from + i + j * columns.step, columns.step,
                          std::min(side, columns.length - j), std::min(side, rows.length - i));
        return;
    }
    constexpr word block = 32; // both sides of a block fit the cache
    for (word i0 = 0; i0 < rows.length; i0 += block) {
        ws_work_on();
        const word i1 = std::min(i0 + block, rows.length);
        for (word j0 = 0; j0 < columns.length; j0 += block) {
            const word j1 = std::min(j0 + block, columns.length);
            for (word i = i0; i < i1; ++i)
                for (word j = j0; j < j1; ++j) to[i * rows.place + j] = from[i * rows.step + j * columns.step];
        }
    }
}

// Places and steps count bits here. One axis at least is left for the columns, because an order
// that is a single run never gets past keeps_order.
void gather_bits(pocket* to, pocket* from, reordering order) {
    order.find_places(1);
    const strided_axis columns = order.axis[--order.rank], rows = order.take_nearest();
    std::uint8_t *const target = to->data(), *const bits = from->data();
    order.for_each([&](word place, word source) {
        ws_work_on();
        if (rows.step == 1)
            return kernels::kern_table.transpose_bits(target, place, rows.place, bits, source, columns.step,
                                                      columns.length, rows.length);
        for (word i = 0; i < rows.length; ++i)
            for (word j = 0; j < columns.length; ++j)
                set_bit_at(target, place + i * rows.place + j, bit_at(bits, source + i * rows.step + j * columns.step));
    });
}

// A run of whole bytes moves as one unit if with_unit has that size. For 8-bit items of shape 2 3
// 4 with the first two axes exchanged, the run is 4 items, so the steps 4 and 12 become 1 and 3,
// in units of four bytes. They divide evenly because the run lies innermost in the source.
void gather(pocket* to, pocket* from, reordering order) {
    const unsigned log2_bits = info_of(from->element()).log2_bits;
    const word run = order.take_run(), run_bits = run << log2_bits;
    if (run_bits == 1) return gather_bits(to, from, order);
    const bool typed = (run_bits & 7) == 0 && with_unit(run_bits >> 3, [&](auto unit) {
                           using U = decltype(unit);
                           order.find_places(1);
                           for (unsigned a = 0; a < order.rank; ++a) order.axis[a].step /= run;
                           const strided_axis columns = order.axis[--order.rank], rows = order.take_nearest();
                           order.for_each([&](word place, word source) {
                               gather_matrix(to->data<U>() + place, from->data<U>() + source, rows, columns);
                           });
                       });
    if (typed) return;
    // No unit fitted, so `order` is still as take_run left it. Places and steps count items, and
    // each stop copies a whole run.
    order.find_places(run);
    order.for_each([&](word place, word source) {
        ws_work_on();
        item_place target(to, place), at(from, source);
        items_copy(target, at, run);
    });
}

// Swaps each item above the diagonal with its mirror image. In the blocks on the diagonal j must
// start at i + 1: a pair met twice would be back where it began.
template <class Unit> void transpose_square(Unit* items, word n) {
    constexpr word block = 32;
    for (word i0 = 0; i0 < n; i0 += block, ws_work_on())
        for (word j0 = i0; j0 < n; j0 += block)
            for (word i = i0; i < std::min(i0 + block, n); ++i)
                for (word j = std::max(j0, i + 1); j < std::min(j0 + block, n); ++j)
                    std::swap(items[i * n + j], items[j * n + i]);
}

// A large square matrix that nobody else needs keeps its block: that is slower, but needs half the room.
bool transpose_in_place(pocket* p, const reordering& order) {
    const auto rows = order.axis[0], columns = order.axis[1];
    const unsigned log2_bits = info_of(p->element()).log2_bits;
    if (order.rank != 2 || rows.step != 1 || columns.step != rows.length || rows.length != columns.length) return false;
    constexpr word large = 2048;
    // Single bits make no whole unit and are excluded. The swap comes last, so a refusal leaves
    // the array as it was. With 8-byte items and a side of 2048, this saves a second block of 32
    // MiB.
    return log2_bits != 0 && rows.length >= large && pock_is_private(p) &&
           with_unit(word(1) << log2_bits >> 3,
                     [&](auto unit) { transpose_square(p->data<decltype(unit)>(), rows.length); });
}

// A 3 by 4 matrix has steps 4 1. When both axes go to 0, the length is the smaller one, 3, and the
// steps add up to 5, which picks items 0 5 10.
void transpose_places(even_places& places, const unsigned* to) {
    const even_places from = places;
    unsigned used = 0;
    for (unsigned i = 0; i < from.rank; ++i) {
        const bool diagonal = used >> to[i] & 1;
        word& length = places.shape[to[i]];
        std::int64_t& step = places.step[to[i]];
        length = diagonal ? std::min(length, from.shape[i]) : from.shape[i];
        step = diagonal ? step + from.step[i] : from.step[i];
        used |= 1u << to[i];
    }
    // A solid block of low bits shares none with its successor: 3 & 4 is 0. Axes 0 and 2 without 1
    // give 5 & 6, which is 4.
    if (used & (used + 1)) err_signal(err::rank); // a gap
    places.rank = unsigned(std::popcount(used));
}

} // namespace

void prim_transpose_axes(const unsigned* to) {
    const pocket* const source = reg.right.get();
    const unsigned rank = source->rank();
    even_places places = even_places::all_of(rank, source->shape());
    transpose_places(places, to);
    const unsigned result_rank = places.rank;
    const word* const shape = places.shape;
    reordering order;
    for (unsigned i = 0; i < result_rank; ++i) order.append({shape[i], word(places.step[i])});
    if (source->item_count() == 0 || order.keeps_order()) return prim_reshape_to(result_rank, shape);
    if (result_rank == rank && transpose_in_place(reg.right.get(), order)) {
        std::copy_n(shape, rank, reg.right->shape());
        return reg.result.take(reg.right);
    }
    pocket* const made = pock_new_shaped(reg.result, source->element(), result_rank, shape);
    // A permutation keeps every item, so a squeezed source gives a squeezed result. A diagonal may
    // leave items out, and pock_simplify then looks at the rest once they are in place.
    const bool all = made->item_count() == reg.right->item_count();
    if (all) made->type |= reg.right->type & type_flag::squeezed;
    {
        const items_uncounted uncounted(made);
        gather(made, reg.right.get(), order);
        items_share(made);
    }
    if (!all) pock_simplify(reg.result);
}

// With rank 4, first 1 and count 2, `to` is 0 2 3 1: shape a b c d becomes a d b c.
void prim_move_axes_last(unsigned first, unsigned count) {
    const unsigned rank = reg.right->rank();
    unsigned to[max_rank];
    std::iota(to, to + first, 0);
    std::iota(to + first, to + first + count, rank - count); // the axes that move
    std::iota(to + first + count, to + rank, first);
    prim_transpose_axes(to);
}

// Axes from `axis` on move up by one to make room. The rank must be at least 1.
void prim_move_last_axis_to(unsigned axis) {
    const unsigned rank = reg.right->rank();
    unsigned to[max_rank];
    for (unsigned i = 0; i + 1 < rank; ++i) to[i] = i < axis ? i : i + 1;
    to[rank - 1] = axis;
    prim_transpose_axes(to);
}

namespace {

// A namespace has no axes.
bool holds_array() {
    if (reg.right->is_array()) return true;
    if (!ns_is_reference(reg.right.value)) err_signal(err::domain);
    return false;
}

// Where each axis of the right argument goes.
void read_new_axes(unsigned rank, unsigned* to) {
    if (reg.left->item_count() != rank) err_signal(err::length);
    if (rank == 0) return;
    local_acc given(reg.left, value_type::signed64);
    for (unsigned i = 0; i < rank; ++i) {
        given.next();
        // With ⎕IO 1, a left argument of 2 1 gives `to` 1 0. Numbers below the origin and those
        // beyond the rank are different errors.
        const std::int64_t axis = given.int64 - quad_io();
        if (axis < 0) err_signal(err::domain);
        if (axis >= rank) err_signal(err::rank);
        to[i] = unsigned(axis);
    }
}

} // namespace

action prim_transpose() {
    const auto transpose = [](even_places& places) {
        std::reverse(places.shape, places.shape + places.rank);
        std::reverse(places.step, places.step + places.rank);
        return true;
    };
    if (selassi_select_evenly(transpose)) return action::act_none;
    selassi_select([] {
        if (!holds_array() || reg.right->rank() < 2) return reg.result.take(reg.right);
        unsigned to[max_rank];
        const unsigned rank = reg.right->rank();
        for (unsigned i = 0; i < rank; ++i) to[i] = rank - 1 - i;
        prim_transpose_axes(to);
    });
    return action::act_none;
}

action prim_transpose_dyadic() {
    pock_require_array(reg.left);
    const word count = reg.left->item_count();
    if (count != 0 && (!reg.left->is_numeric() || reg.left->element() == element_type::int64)) err_signal(err::domain);
    unsigned to[max_rank];
    const auto transpose = [&](even_places& places) {
        read_new_axes(places.rank, to);
        transpose_places(places, to);
        return true;
    };
    if (selassi_select_evenly(transpose)) return action::act_none;
    selassi_select([&] {
        const unsigned rank = holds_array() ? reg.right->rank() : 0;
        // This comes before the shortcut for rank 0, so that a scalar or a namespace with a left
        // argument that isn't empty still gets its LENGTH ERROR.
        read_new_axes(rank, to);
        if (rank == 0) return reg.result.take(reg.right);
        prim_transpose_axes(to);
    });
    return action::act_none;
}

} // namespace zalvor
