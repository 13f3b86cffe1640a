/*
 * Follows coordinates to single items. A list of coordinates is folded into one ravel position,
 * and the slot that holds the array is then overwritten by the item found there, so a path is
 * walked by repeating these two steps. Where the slot holds a proxy for selective assignment, the
 * proxy is narrowed instead and remembers the place. An index that is itself nested is first
 * judged as a whole: either its items are coordinates, which become one list of positions, or each
 * is a path of its own.
 */
#include "arrays/select/pick.h"

#include "arrays/mixed.h"
#include "arrays/select/index.h"
#include "arrays/select/selassi.h"
#include "codes/err.h"
#include "memory/values/acc.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <vector>

namespace zalvor {

namespace {

using enum element_type;

// Where the coordinates lead in ravel order, counted from 0; there must be one for each axis.
word position_of(array_shape array, slot& coordinates, word origin) {
    const unsigned rank = array.rank;
    // A scalar will do as the one coordinate of a vector, and a scalar array takes an empty list
    // and gives position 0.
    if (coordinates->rank() > 1 || coordinates->item_count() != rank) err_signal(err::rank);
    word position = 0;
    const auto along_axes = [&](auto coordinate) {
        for (unsigned axis = 0; axis < rank; ++axis) {
            const word at = word(coordinate(axis)) - origin, length = array.lengths[axis];
            // A coordinate below the origin wraps round to a huge word, so this one comparison
            // rejects both ends.
            if (at >= length) err_signal(err::index);
            // In an array of shape 3 4 with origin 1, coordinates 2 3 give 0 × 3 + 1 = 1 and then
            // 1 × 4 + 2 = 6.
            position = position * length + at;
        }
        return position;
    };
    const auto as_they_lie = [&](const auto* items) {
        return along_axes([=](unsigned axis) { return std::int64_t(items[axis]); });
    };
    switch (coordinates->is_plain() ? coordinates->element() : nested) {
    case int8: return as_they_lie(coordinates->data<std::int8_t>());
    case int16: return as_they_lie(coordinates->data<std::int16_t>());
    case int32: return as_they_lie(coordinates->data<std::int32_t>());
    default: break;
    }
    local_acc in(coordinates, value_type::index);
    return along_axes([&](unsigned) {
        in.next();
        return in.unsigned64;
    });
}

// The item takes its array's place in the slot.
void enter_item(slot& s, word position) {
    // The hold on the item is taken first, since setting the slot gives up the array it lies in.
    const held item = s->is_array() ? pock_item_at(s, position) : pock_share(s.value);
    s.set(item);
    if (!exec_is_cell(item) || !exec_kind_of(item).fetch) exec_resolve_cell(s); // the executor sees to the others
}

void check_path(const slot& path) {
    if (path->rank() > 1) err_signal(err::rank);
}

void pick_by_simple_path(word origin) {
    local_acc steps(reg.left, value_type::index);
    // Picking by 2 1 from 'ab' 'cd' enters 'cd' at position 1 and then 'c' at position 0. An empty
    // path leaves the right argument as it is.
    for (word i = 0; i < steps.count; ++i) {
        steps.next();
        if (!reg.right->is_array() || reg.right->rank() != 1) err_signal(err::rank);
        const word position = steps.unsigned64 - origin;
        if (position >= reg.right->shape()[0]) throw idx_position_outside();
        enter_item(reg.right, position);
    }
}

void pick_by_path(word origin) {
    const bool places = selassi_is_proxy(reg.right);
    for (word i = 0, n = reg.left->item_count(); i < n; ++i) {
        temp_entry step{pock_item_at(reg.left, i)};
        exec_resolve_cell(step);
        if (!step->is_array()) err_signal(err::index);
        // The shape is read anew in each round, because the step before has replaced what the
        // register holds.
        const word position =
            position_of(places ? selassi_shape(reg.right) : array_shape(reg.right.value), step, origin);
        if (places)
            selassi_pick(reg.right, position);
        else
            enter_item(reg.right, position);
    }
}

} // namespace

action idx_pick() {
    check_path(reg.left);
    // A proxy takes the road of nested paths even for a simple path, as the other one reads the
    // register as an array.
    if (reg.left->is_nested() || selassi_is_proxy(reg.right))
        pick_by_path(word(quad_io()));
    else
        pick_by_simple_path(word(quad_io()));
    reg.result.take(reg.right);
    return action::act_none;
}

namespace {

// Whether every item of the index is a list of coordinates in the array itself.
bool chooses(const pocket* array, const pocket* index) {
    const held* const items = index->data<held>();
    // An empty index is judged by its prototype, which lies at item 0.
    return std::all_of(items, items + std::max<word>(index->item_count(), 1), [=](held item) {
        return item->is_array() && item->is_plain() && item->rank() <= 1 && item->item_count() == array->rank();
    });
}

void find_chosen(slot& positions, word origin) {
    pock_new_like(positions, int64, reg.right)->type |= type_flag::keep_type;
    for (word i = 0, n = positions->item_count(); i < n; ++i) {
        temp_entry coordinates{pock_share(reg.right->items()[i])};
        const word position = position_of(array_shape(reg.left.value), coordinates, origin);
        positions->data<word>()[i] = position + 1;
    }
}

// Calls enter(coordinates) for each step of the path with this number in the index.
template <class Enter> void follow(const slot& index, word number, Enter enter) {
    temp_entry path{pock_share(index->items()[number])};
    exec_resolve_cell(path);
    if (!path->is_array()) err_signal(err::index);
    check_path(path);
    for (word i = 0, n = path->item_count(); i < n; ++i) {
        temp_entry step{pock_item_at(path, i)};
        exec_resolve_cell(step);
        if (!step->is_array() || !step->is_plain()) err_signal(err::domain);
        enter(step);
    }
}

void reach(word origin, bool want_places) {
    pock_new_like(reg.result, nested, reg.right);
    std::vector<word> places;
    for (word i = 0, n = reg.right->item_count(); i < n; ++i) {
        temp_entry item{pock_share(reg.left.value)};
        places.clear();
        follow(reg.right, i, [&](slot& step) {
            // The position has to be worked out before the item is entered, as its shape is gone
            // afterwards. Path (2)(1) in 'ab' 'cd' leaves places 2 1 and the item 'c'.
            const word position = position_of(array_shape(item.value), step, origin);
            places.push_back(position + 1);
            enter_item(item, position);
        });
        if (want_places) {
            item.set(pock_from_vector(int64, places.data(), places.size()));
            item->type |= type_flag::keep_type;
        }
        reg.result->items()[i] = item.give();
    }
}

// Nothing is chosen; the array's prototype stands for it.
void choose_nothing() {
    if (const held model = reg.right->items()[0]; model->is_plain() && model->rank() > 1) err_signal(err::index);
    word shape[max_rank];
    const unsigned rank = reg.right->rank();
    // The shape is copied because the next step drops the index it belongs to.
    std::copy_n(reg.right->shape(), rank, shape);
    reg.right.share(reg.left.value);
    prim_reshape_to(rank, shape);
}

} // namespace

void idx_choose_or_reach(word origin) {
    if (reg.right->item_count() == 0) return choose_nothing();
    if (!chooses(reg.left.get(), reg.right.get())) {
        reach(origin, false);
        return pock_simplify(reg.result);
    }
    temp_entry positions;
    find_chosen(positions, origin);
    idx_gather(positions);
}

void idx_choose_or_reach_places(word origin) {
    if (chooses(reg.left.get(), reg.right.get()))
        find_chosen(reg.result, origin);
    else
        reach(origin, true);
}

void idx_choose_or_reach_selected(slot& proxy, word origin) {
    // Where the proxy has positions, they stand in the array's place, so gathering from 3 4 by the
    // coordinate 2 with origin 1 yields 4, a position in the whole array.
    reg.left.share(selassi_shown(proxy));
    if (reg.right->item_count() == 0 || chooses(reg.left.get(), reg.right.get())) return idx_choose_or_reach(origin);
    pock_new_like(reg.result, nested, reg.right);
    for (word i = 0, n = reg.right->item_count(); i < n; ++i) {
        temp_entry reached;
        // Each path starts from a proxy of its own, so the steps of one item do not add to the
        // next.
        selassi_begin_paths(reached, proxy.value);
        follow(reg.right, i,
               [&](slot& step) { selassi_pick(reached, position_of(selassi_shape(reached), step, origin)); });
        const held paths = selassi_paths(reached);
        reg.result->items()[i] = paths;
    }
}

} // namespace zalvor
