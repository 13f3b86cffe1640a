/*
 * Joins two arrays along an existing axis or a new one. plan_joint turns the shapes of reg.left
 * and reg.right into a joint, and prim_catenate_axis uses it to pick a route: reshaping when one
 * side adds nothing, interleaving when there are several blocks, or writing the right items behind
 * the left ones. common_type has to run before items are moved, since it may squeeze an argument
 * in its register. The result ends up in reg.result, and some routes give reg.left away.
 */
#include "arrays/cat.h"

#include "arrays/mixed.h"
#include "arrays/runs.h"
#include "arrays/select/selassi.h"
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "kernels/kern_table.h"
#include "memory/heap/stretches.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "scalar/axis.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

namespace {

using enum element_type;

// How the result is made up: `blocks` times a part of the left argument and one of the right.
struct joint {
    unsigned rank;
    word shape[max_rank];
    word left_length, right_length; // along the axis
    word blocks = 1, trail = 1;     // items before and behind the axis

    word left_part() const { return left_length * trail; }
    word right_part() const { return right_length * trail; }
};

joint plan_joint(unsigned axis, bool laminate) {
    const unsigned left_rank = reg.left->rank(), right_rank = reg.right->rank();
    const unsigned higher = std::max(left_rank, right_rank), lower = std::min(left_rank, right_rank);
    if (higher == 0) {
        laminate = true;
        axis = 0;
    }
    joint j;
    j.rank = higher + laminate;
    if (j.rank > max_rank) err_signal(err::limit, why::rank_of_result_would_exceed_maximum);
    // A scalar fits any rank. Otherwise the ranks may differ by one when joining along an existing
    // axis, and not at all when laminating.
    if (lower != 0 && higher - lower > !laminate) err_signal(err::rank);

    const word *left = reg.left->shape(), *right = reg.right->shape();
    // Takes the next axis of both arguments, which must agree in length, and steps past it. A
    // scalar has no shape, so its pointer stays and the other side's length counts.
    const auto common_length = [&] {
        if (lower != 0 && *left != *right) err_signal(err::length);
        const word length = left_rank != 0 ? *left : *right;
        left += left_rank != 0;
        right += right_rank != 0;
        return length;
    };
    unsigned i = 0;
    for (; i < axis; ++i) j.shape[i] = common_length();
    // An argument one rank lower lacks the joined axis and counts as length 1 there, as does a
    // scalar. When laminating both do, so the new axis has length 2.
    const bool left_has_axis = !laminate && left_rank == higher, right_has_axis = !laminate && right_rank == higher;
    j.left_length = left_has_axis ? *left++ : 1;
    j.right_length = right_has_axis ? *right++ : 1;
    if (__builtin_add_overflow(j.left_length, j.right_length, &j.shape[i])) err_signal(err::limit);
    for (++i; i < j.rank; ++i) j.shape[i] = common_length();
    j.blocks = pock_shape_count(axis, j.shape);
    j.trail = pock_shape_count(j.rank - axis - 1, j.shape + axis + 1);
    return j;
}

bool is_single_boolean(const slot& s) {
    return s->element() == int8 && s->item_count() == 1 && (*s->data() & 0xFE) == 0;
}

element_type common_type(const joint& j) {
    const auto merged = [] {
        return pock_common_type(1u << unsigned(reg.left->element()) | 1u << unsigned(reg.right->element()));
    };
    // Scalars are spare, and so are parts under an eighth of the other: 10 items against 100 pass,
    // as 100 / 8 is 12, but 12 items don't.
    const auto spare = [](const slot& s, word part, word other) { return s->rank() == 0 || part < other / 8; };
    element_type type = merged();
    if (is_single_boolean(reg.left) && is_single_boolean(reg.right)) return boolean;
    if (reg.left->element() != reg.right->element() && type != nested && j.left_part() + j.right_part() >= 16) {
        // A few items in a wider type than they need don't widen all the others.
        slot* const wider = reg.left->element() == type ? &reg.left : &reg.right;
        const word part = wider == &reg.left ? j.left_part() : j.right_part();
        const word other = wider == &reg.left ? j.right_part() : j.left_part();
        // The squeeze changes the argument itself, so merged() has to read the types again.
        if (spare(*wider, part, other) && pock_squeeze(wider->get())) type = merged();
    }
    const bool with_boolean = reg.left->element() == boolean || reg.right->element() == boolean;
    if (type == int8 && with_boolean && is_single_boolean(reg.left->element() == boolean ? reg.right : reg.left))
        return boolean;
    return type;
}

// A single item again and again, in the type of the result.
void put_repeated(slot& into, word at, slot& scalar, word count) {
    const element_type type = into->element();
    temp_entry single;
    std::uint8_t value[16] = {};
    if (type == nested) {
        const held item = scalar->is_nested() ? scalar->items()[0] : scalar.value;
        std::memcpy(value, &item, sizeof item);
    } else {
        pock_new_like(single, type, scalar);
        pock_copy_items(single, 0, scalar, 0, 1);
        if (type == boolean)
            value[0] = bit_at(single->data(), 0);
        else
            std::memcpy(value, single->data(), info_of(type).bytes);
    }
    local_acc to(into);
    to.seek(at);
    acc_fill_table[unsigned(type)][unsigned(type)](to, value, count);
}

void put_part(word at, slot& argument, word count) {
    if (argument->rank() == 0)
        put_repeated(reg.result, at, argument, count);
    else
        ws_in_stretches(count, [&](word start, word end) {
            pock_copy_items(reg.result, at + start, argument, start, end - start);
        });
}

// An argument whose items can be moved as they are, part by part.
void prepare_part(temp_entry& into, slot& argument, element_type type, word part) {
    // A scalar becomes a vector as long as its part, which join_blocks then reads again for each
    // block.
    if (argument->rank() == 0) {
        into.set(pock_new(type, 1, part));
        put_repeated(into, 0, argument, part);
    } else if (argument->element() != type) {
        pock_new_like(into, type, argument);
        pock_copy_items(into, 0, argument, 0, argument->item_count());
    } else {
        into.share(argument.value);
    }
}

void join_blocks(const joint& j, element_type type) {
    temp_entry left, right;
    const bool one_left = reg.left->rank() == 0, one_right = reg.right->rank() == 0;
    prepare_part(left, reg.left, type, j.left_part());
    prepare_part(right, reg.right, type, j.right_part());
    pocket* const made = pock_new_shaped(reg.result, type, j.rank, j.shape);

    if (type == boolean) {
        const word left_bits = j.left_part(), right_bits = j.right_part();
        // A step of 0 reads the same expanded scalar for every block; otherwise the step is the
        // part's own length in bits.
        kernels::kern_table.interleave_bits(made->data(), left->data(), left_bits, one_left ? 0 : left_bits,
                                            right->data(), right_bits, one_right ? 0 : right_bits, j.blocks);
    } else {
        constexpr word in_cache = 2048; // items
        // Left and right parts are copied in turns, a band of blocks at a time: rows of 3 + 1
        // items give bands of 512 blocks, rows over 2048 items bands of one. The row can't be 0,
        // as empty results never get here.
        const word row = j.left_part() + j.right_part(), band = std::max<word>(1, in_cache / row);
        const auto put = [&](word first, word at, pocket* from, word part, bool single) {
            items_copy_rows({made, first * row + at}, row, {from, single ? 0 : first * part}, single ? 0 : part, part,
                            std::min(band, j.blocks - first));
        };
        for (word first = 0; first < j.blocks; first += band) {
            put(first, 0, left.get(), j.left_part(), one_left);
            put(first, j.left_part(), right.get(), j.right_part(), one_right);
        }
    }
    items_share(made);
}

void make_empty_result(const joint& j) {
    if (reg.left->is_nested()) {
        reg.right.take(reg.left);
        return prim_reshape_to(j.rank, j.shape);
    }
    pock_new_shaped(reg.result, reg.left->element(), j.rank, j.shape);
}

} // namespace

void prim_catenate_axis(unsigned axis, bool laminate) {
    const joint j = plan_joint(axis, laminate);
    // When just one side has length 0 along the axis, the result is the other one in the result's
    // shape, and prim_reshape_to takes it from reg.right. A 0 by 3 matrix above a vector of 3
    // gives the vector as 1 by 3.
    if ((j.left_length == 0) != (j.right_length == 0)) {
        if (j.right_length == 0) reg.right.take(reg.left);
        return prim_reshape_to(j.rank, j.shape);
    }
    const word count = pock_shape_count(j.rank, j.shape);
    if (count == 0) return make_empty_result(j);

    const element_type type = common_type(j);
    // One item alone tells nothing: a single 0 or 1 stays int8, while several become bits.
    const auto is_squeezed = [=](const slot& s, word part) {
        return s->element() == type && s->type & type_flag::squeezed && part > 1;
    };
    // Settled before the join, since the route that extends reg.left also gives it away.
    const bool squeezed =
        type == boolean || is_squeezed(reg.left, j.left_part()) || is_squeezed(reg.right, j.right_part());
    if (j.blocks > 1) {
        join_blocks(j, type);
    } else if (reg.left->element() == type && reg.left->rank() == j.rank && prim_recut(reg.left, j.rank, count)) {
        // With one block the left items already lie where the result wants them, so once
        // prim_recut has succeeded just the shape is replaced and the right part written behind:
        // joining 1 item to 1000 writes it at place 1000.
        std::copy_n(j.shape, j.rank, reg.left->shape());
        reg.result.take(reg.left);
        put_part(j.left_part(), reg.right, j.right_part());
    } else {
        pock_new_shaped(reg.result, type, j.rank, j.shape);
        put_part(0, reg.left, j.left_part());
        put_part(j.left_part(), reg.right, j.right_part());
    }
    // The flag is cleared first, since a pocket taken over from the left may still carry it.
    // Nested results keep theirs as it is.
    if (type != nested) reg.result->type = (reg.result->type & ~type_flag::squeezed) | squeezed * type_flag::squeezed;
}

namespace {

void prepare_arguments() {
    if (selassi_is_proxy(reg.right)) err_signal(err::syntax);
    prim_enclose_ref_in_slot(reg.left);
    prim_enclose_ref_in_slot(reg.right);
}

} // namespace

action prim_catenate() {
    prepare_arguments();
    const unsigned rank = std::max(reg.left->rank(), reg.right->rank());
    if (reg.axis.empty()) {
        prim_catenate_axis(rank == 0 ? 0 : rank - 1, false);
        return action::act_none;
    }
    // Counted from 1: 2 joins along the second axis, and 1.5 makes a new one between the first and the second.
    const double axis = facc_axis_number() + 1 - quad_io(), below = axis - 1e-14, above = axis + 1e-14;
    if (below <= 0) err_signal(err::domain, why::invalid_axis);
    if (above >= rank + 1) err_signal(err::rank, why::invalid_axis);
    // For axis 2 the whole parts of `below` and `above` are 1 and 2; they differ, so it joins
    // along axis 1, counted from 0. For 1.5 both are 1, which laminates there, and with two axes
    // 2.5 puts the new one last.
    prim_catenate_axis(unsigned(below), unsigned(below) == unsigned(above));
    return action::act_none;
}

action prim_catenate_first() {
    if (reg.axis) return prim_catenate();
    prepare_arguments();
    prim_catenate_axis(0, false);
    return action::act_none;
}

} // namespace zalvor
