#include "arrays/takedrop.h"

#include "arrays/mixed.h"
#include "arrays/prototypes.h"
#include "arrays/runs.h"
#include "arrays/select/selassi.h"
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/heap/stretches.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "scalar/axis.h"

#include <algorithm>
#include <bit>

namespace zalvor {

namespace {

struct axis_change {
    word source, result; // lengths
    bool from_end;       // the part that is kept ends where the axis ends

    bool changed() const { return source != result; }
    bool grows() const { return result > source; }
};

struct change_list {
    unsigned rank;
    axis_change axis[max_rank];
    word shape[max_rank];
};

change_list plan_changes(unsigned rank, const word* shape, bool drop, const td_request& request, td_new_axes extend) {
    const unsigned highest = unsigned(std::bit_width(request.axes));
    change_list plan{rank, {}, {}};
    if (highest > rank) {
        if (extend == td_new_axes::never || (rank != 0 && extend != td_new_axes::in_front)) err_signal(err::rank);
        plan.rank = highest;
    }
    const unsigned added = plan.rank - rank;
    for (unsigned i = 0; i < plan.rank; ++i) {
        const word length = i < added ? 1 : shape[i - added];
        axis_change& a = plan.axis[i] = {length, length, false};
        if (request.axes >> i & 1) {
            const word amount = request.amount[i];
            a.result = drop ? length - std::min(amount, length) : amount;
            a.from_end = drop != bool(request.negative >> i & 1);
        }
        plan.shape[i] = a.result;
    }
    return plan;
}

// The argument's items, in order, are the first items of the result, and fills follow.
bool only_adds_at_end(const change_list& plan) {
    unsigned i = 0;
    for (; i < plan.rank && plan.axis[i].source == 1; ++i)
        if (plan.axis[i].changed() && plan.axis[i].from_end) return false;
    for (unsigned k = i; i < plan.rank; ++i) {
        const axis_change& a = plan.axis[i];
        if (a.changed() && (i != k || a.from_end || !a.grows())) return false;
    }
    return true;
}

// The copy goes through the axes that change, each with the ones behind it that don't. At each level items of the
// source are left out or fills written, before or after the steps into the next level.
struct copy_level {
    word steps; // of the innermost level: items
    word skipped, fills;
    bool gap_first;
};

struct copy_plan {
    copy_level levels[max_rank];
    unsigned first = max_rank;

    explicit copy_plan(const change_list& plan) {
        word run = 1, source_items = 1, result_items = 1;
        for (unsigned i = plan.rank; i-- != 0;) {
            const auto [source, result, from_end] = plan.axis[i];
            if (source == result && i != 0) {
                run *= source;
                continue;
            }
            copy_level& level = levels[--first];
            level.steps = std::min(source, result) * run;
            level.skipped = source > result ? (source - result) * run * source_items : 0;
            level.fills = result > source ? (result - source) * run * result_items : 0;
            level.gap_first = from_end;
            source_items *= source * run;
            result_items *= result * run;
            run = 1;
        }
    }
};

[[gnu::noinline]] void fill_up(item_place& to, element_type type, word count, held fill) {
    ws_in_stretches(count, [&](word start, word end) { items_fill(to, type, end - start, fill); });
}

struct copier {
    item_place to, from;
    element_type type;
    held fill;

    void gap(const copy_level& level) {
        from.index += level.skipped;
        constexpr word few = 1024;
        if (level.fills > few)
            fill_up(to, type, level.fills, fill);
        else if (level.fills != 0)
            items_fill(to, type, level.fills, fill);
    }
    void run(const copy_level* level, const copy_level* innermost) {
        if (level->gap_first) gap(*level);
        if (level == innermost)
            items_copy(to, from, level->steps);
        else
            for (word i = level->steps; i != 0; --i, ws_work_on()) run(level + 1, innermost);
        if (!level->gap_first) gap(*level);
    }
};

// One axis changes, and its rows are short or need no fills.
bool copy_by_rows(const change_list& plan, pocket* made, held fill) {
    const auto changed = [](const axis_change& a) { return a.changed(); };
    const axis_change *const end = plan.axis + plan.rank, *const a = std::find_if(plan.axis, end, changed);
    if (a == end || std::any_of(a + 1, end, changed)) return false;
    const unsigned axis = unsigned(a - plan.axis);
    const word rows = pock_shape_count(axis, plan.shape), cell = made->item_count() / rows / a->result;
    const word have = a->source * cell, wanted = a->result * cell, kept = std::min(have, wanted);
    const word first = a->from_end ? have - kept : 0;
    if (!items_map_pays(made, rows, have, wanted)) {
        if (wanted > have) return false;
        items_copy_rows(made, kept, {reg.right.get(), first}, have, kept, rows);
        return true;
    }
    row_map map;
    if (a->from_end) map.add_fills(wanted - kept);
    map.add(first, kept);
    map.add_fills(wanted - map.length);
    items_map_rows(made, reg.right.get(), rows, have, map, fill);
    return true;
}

// A single 0 or 1 becomes part of a boolean array.
void widen_single_boolean() {
    if (reg.right.value != reg.scalar_zero && reg.right.value != reg.scalar_one) return;
    pocket* const p = pock_new(element_type::boolean, 0, 1);
    pock_fill_bits(p->data(), 0, reg.right.value == reg.scalar_one, 1);
    reg.right.set(p);
}

} // namespace

void prim_take_drop_core(bool drop, const td_request& request, td_new_axes extend) {
    prim_enclose_ref_in_slot(reg.right);
    const change_list plan = plan_changes(reg.right->rank(), reg.right->shape(), drop, request, extend);
    const unsigned rank = plan.rank;
    const word count = pock_shape_count(rank, plan.shape), have = reg.right->item_count();
    const axis_change *const axes = plan.axis, *const end = axes + rank;
    const auto changed = [](const axis_change& a) { return a.changed(); };
    const auto grows = [](const axis_change& a) { return a.grows(); };
    if (rank == reg.right->rank() && std::none_of(axes, end, changed)) return reg.result.take(reg.right);
    const bool beginning =
        rank != 0 && (!axes->changed() || (!axes->from_end && !axes->grows())) && std::none_of(axes + 1, end, changed);
    if (count == 0 || have == 0 || beginning) return prim_reshape_to(rank, plan.shape);

    widen_single_boolean();
    temp_entry fill;
    if (reg.right->is_nested() && std::any_of(axes, end, grows)) {
        fill.set(prim_fill_item(reg.right));
        if (fill->is_nested()) fill.set(pock_share(fill->items()[0]));
    }
    if (only_adds_at_end(plan)) {
        const bool reused = prim_begin_with_items(rank, plan.shape);
        const items_uncounted uncounted(reg.result.get());
        item_place rest(reg.result.get(), have);
        fill_up(rest, reg.result->element(), count - have, fill.value);
        return items_share(reg.result.get(), reused ? have : 0);
    }
    pocket* const made = pock_new_shaped(reg.result, reg.right->element(), rank, plan.shape);
    {
        const items_uncounted uncounted(made);
        if (!copy_by_rows(plan, made, fill.value)) {
            const copy_plan levels(plan);
            copier{made, reg.right.get(), made->element(), fill.value}.run(levels.levels + levels.first,
                                                                           levels.levels + max_rank - 1);
        }
        items_share(made);
    }
    if (!std::all_of(axes, end, [](const axis_change& a) { return a.result >= a.source; })) pock_simplify(reg.result);
}

void prim_slice(unsigned axis, word first, word count) {
    const temp_entry whole{pock_share(reg.right.value)};
    const unsigned rank = whole->rank();
    word shape[max_rank];
    std::copy_n(whole->shape(), rank, shape);
    const word length = std::exchange(shape[axis], count);
    if (pock_shape_count(rank, shape) == 0) {
        prim_reshape_to(rank, shape);
        return reg.right.share(whole.value);
    }
    pocket* const made = pock_new_shaped(reg.result, whole->element(), rank, shape);
    const word rows = pock_shape_count(axis, shape), cell = made->item_count() / rows / count;
    if (items_map_pays(made, rows, length * cell, count * cell)) {
        row_map map;
        map.add(first * cell, count * cell);
        items_map_rows(made, whole.get(), rows, length * cell, map);
    } else {
        items_copy_rows({made}, count * cell, {whole.get(), first * cell}, length * cell, count * cell, rows);
    }
    items_share(made);
    pock_simplify(reg.result);
}

namespace {

td_request read_request() {
    if (!reg.left->is_numeric()) err_signal(err::domain);
    if (reg.left->rank() > 1) err_signal(err::rank);
    const word count = reg.left->item_count();
    unsigned axes[max_rank];
    if (reg.axis) {
        if (op_axis_list(axes, max_rank) != count) err_signal(err::length);
    } else {
        if (count > max_rank) err_signal(err::limit, why::rank_of_result_would_exceed_maximum);
        for (unsigned i = 0; i < count; ++i) axes[i] = i;
    }
    td_request request;
    local_acc amounts(reg.left, value_type::signed64);
    for (unsigned i = 0; i < count; ++i) {
        const unsigned bit = 1u << axes[i];
        if (request.axes & bit) err_signal(err::domain, why::repeated_axis);
        request.axes |= bit;
        amounts.next();
        if (amounts.int64 < 0) request.negative |= bit;
        request.amount[axes[i]] = amounts.int64 < 0 ? 0 - word(amounts.int64) : word(amounts.int64);
    }
    return request;
}

// (n↑x)←v, unless there are places beyond the array.
bool keep_places(even_places& places, bool drop, const td_request& request) {
    if (places.rank == 0) return false;
    const change_list plan = plan_changes(places.rank, places.shape, drop, request, td_new_axes::never);
    const axis_change *const axes = plan.axis, *const end = axes + plan.rank;
    if (std::any_of(axes, end, [](const axis_change& a) { return a.grows(); })) return false;
    for (unsigned i = 0; i < plan.rank; ++i)
        places.keep(i, axes[i].from_end ? axes[i].source - axes[i].result : 0, axes[i].result);
    return true;
}

action take_drop(bool drop) {
    const td_new_axes extend = reg.axis ? td_new_axes::never : td_new_axes::for_scalars;
    const td_request request = read_request();
    if (!selassi_select_evenly([&](even_places& places) { return keep_places(places, drop, request); }))
        selassi_select([&] { prim_take_drop_core(drop, request, extend); });
    return action::act_none;
}

} // namespace

action prim_take() { return take_drop(false); }
action prim_drop() { return take_drop(true); }

} // namespace zalvor
