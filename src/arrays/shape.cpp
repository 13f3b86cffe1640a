#include "arrays/shape.h"

#include "arrays/mixed.h"
#include "arrays/nest.h"
#include "arrays/select/selassi.h"
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "kernels/kern_table.h"
#include "memory/constants.h"
#include "memory/heap/stretches.h"
#include "memory/values/fastacc.h"
#include "memory/values/number_types.h"
#include "memory/values/pockutil.h"
#include "runtime/settings/choices.h"
#include "scalar/axis.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cmath>

namespace zalvor {

using enum element_type;

action prim_enclose() {
    if (reg.axis) return prim_enclose_axis();
    prim_enclose_in_slot(reg.right);
    reg.result.take(reg.right);
    return action::act_none;
}

namespace {

// A vector of lengths, or a single one; the rank that they make.
unsigned read_lengths(slot& argument, word* shape) {
    local_acc lengths(argument, value_type::unsigned64);
    if (lengths.rank > 1) err_signal(err::rank);
    if (lengths.count > max_rank) err_signal(err::limit, why::rank_of_result_would_exceed_maximum);
    for (word i = 0; i < lengths.count; ++i) {
        lengths.next();
        shape[i] = lengths.unsigned64;
    }
    return unsigned(lengths.count);
}

} // namespace

// In (2 3⍴x)←v the right argument isn't the array x, but a proxy for the places in it. selassi_select takes either.
action prim_reshape() {
    word shape[max_rank];
    const unsigned rank = read_lengths(reg.left, shape);
    if (selassi_select_evenly([&](even_places& places) { return places.reshape(rank, shape); }))
        return action::act_none;
    selassi_select([&] { prim_reshape_to(rank, shape); });
    return action::act_none;
}

namespace {

struct axes_to_merge {
    unsigned first, count; // none: an axis of length 1 is put in
};

// A whole axis stands for itself, a fraction for the place between two.
axes_to_merge read_one_axis(unsigned rank) {
    const double axis = facc_axis_number();
    const double nearest = std::nearbyint(axis);
    const bool whole = std::fabs(axis - nearest) <= facc_near_integer_tolerance;
    const double first = (whole ? nearest : std::ceil(axis)) - quad_io();
    if (first < 0) err_signal(err::domain, why::invalid_axis);
    if (first >= rank + !whole) err_signal(err::rank, why::invalid_axis);
    return {unsigned(first), whole};
}

axes_to_merge read_axes_to_merge(unsigned rank) {
    pock_require_array(reg.axis, why::invalid_axis);
    const word count = reg.axis->item_count();
    if (count > 1) {
        unsigned axes[max_rank];
        const unsigned n = op_axis_list(axes, rank);
        for (unsigned i = 1; i < n; ++i)
            if (axes[i] != axes[i - 1] + 1) err_signal(err::domain, why::invalid_axis);
        return {axes[0], n};
    }
    if (rank == max_rank) err_signal(err::limit, why::rank_of_result_would_exceed_maximum);
    if (count == 1) return read_one_axis(rank);
    reg.axis.release();
    return {rank, 0};
}

void ravel_axes() {
    prim_enclose_ref_in_slot(reg.right);
    const unsigned rank = reg.right->rank();
    const auto [first, count] = read_axes_to_merge(rank);
    word shape[max_rank];
    const word* const old = reg.right->shape();
    std::copy_n(old, first, shape);
    shape[first] = pock_shape_count(count, old + first);
    std::copy(old + first + count, old + rank, shape + first + 1);
    prim_reshape_keep_items(rank - count + 1, shape);
}

} // namespace

action prim_ravel() {
    const auto ravel_places = [](even_places& places) {
        const word count = places.count();
        return reg.axis.empty() && places.reshape(1, &count);
    };
    if (selassi_select_evenly(ravel_places)) return action::act_none;
    selassi_select([] {
        if (reg.axis) return ravel_axes();
        const word count = reg.right->is_array() ? reg.right->item_count() : 1;
        prim_reshape_keep_items(1, &count);
    });
    return action::act_none;
}

action prim_table() {
    selassi_select([] {
        word shape[2] = {1, 1};
        if (reg.right->is_array() && reg.right->rank() != 0) {
            shape[0] = reg.right->shape()[0];
            shape[1] = pock_shape_count(reg.right->rank() - 1, reg.right->shape() + 1);
        }
        prim_reshape_keep_items(2, shape);
    });
    return action::act_none;
}

action prim_shape() {
    if (selassi_is_proxy(reg.right)) err_signal(err::syntax);
    const pocket* p = reg.right.get();
    const unsigned rank = p->is_array() ? p->rank() : 0;
    if (rank == 0) {
        reg.result.set(pock_empty_numeric());
    } else if (rank == 1 && p->shape()[0] <= 2) {
        reg.result.set(ws_constant(constant::vector_0 + unsigned(p->shape()[0])));
    } else {
        const bool large = std::any_of(p->shape(), p->shape() + rank, [](word n) { return n > INT32_MAX; });
        pocket* const made = pock_new(large ? float64 : int32, 1, rank);
        p = reg.right.get();
        if (large)
            std::copy_n(p->shape(), rank, made->data<double>());
        else
            std::copy_n(p->shape(), rank, made->data<std::int32_t>());
        reg.result.set(made);
    }
    return action::act_none;
}

action prim_tally() {
    const pocket* const p = reg.right.get();
    reg.result.set(pock_from_u64(p->is_array() && p->rank() != 0 ? p->shape()[0] : 1));
    return action::act_none;
}

namespace {

void make_indices(word count) {
    if (count == 0) return reg.result.set(pock_empty_numeric());
    const word origin = word(quad_io()), last = count - 1 + origin;
    const element_type type = type_for_numbers_up_to(double(last));
    pocket* const p = pock_new(type, 1, count);
    reg.result.set(p);
    ws_in_stretches(count, [&, origin = quad_io(), log2_bits = info_of(type).log2_bits](word start, word end) {
        kernels::kern_table.count_up[kernel_row(type)](p->data() + (start << log2_bits >> 3), origin + start,
                                                       end - start);
    });
}

// An array of that shape in which each item is its own index.
void make_index_array(unsigned rank, const word* shape) {
    const bool large = std::any_of(shape, shape + rank, [](word n) { return n > INT32_MAX; });
    const word count = pock_new_shaped(reg.result, nested, rank, shape)->item_count();
    const std::int32_t origin = count == 0 ? 0 : quad_io();
    word index[max_rank] = {};
    for (word i = 0; i < std::max<word>(count, 1); ++i) {
        pocket* const item = pock_new(large ? float64 : int32, 1, rank);
        for (unsigned a = 0; a < rank; ++a) {
            if (large)
                item->data<double>()[a] = double(index[a]) + origin;
            else
                item->data<std::int32_t>()[a] = std::int32_t(index[a]) + origin;
        }
        reg.result->items()[i] = item;
        for (unsigned a = rank; a-- != 0 && ++index[a] == shape[a];) index[a] = 0;
    }
}

// The indices of an array without axes.
void index_of_nothing() {
    switch (exec_environment.iota_of_empty) {
    case 0: return reg.result.set(pock_from_int(quad_io()));
    case 1: return reg.result.set(ws_constant(constant::enclosed_empty_numeric));
    default: err_signal(err::domain, why::right_argument_must_be_non_empty);
    }
}

} // namespace

action prim_index_generator() {
    word shape[max_rank];
    const unsigned rank = read_lengths(reg.right, shape);
    if (rank == 0)
        index_of_nothing();
    else if (rank == 1)
        make_indices(shape[0]);
    else
        make_index_array(rank, shape);
    return action::act_none;
}

} // namespace zalvor
