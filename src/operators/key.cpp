// f⌸: the operand meets each different key with the cells that carry it, or with their positions.
#include "arrays/cat.h"
#include "arrays/mixed.h"
#include "arrays/nest.h"
#include "arrays/partition.h"
#include "arrays/search/search.h"
#include "arrays/search/sets.h"
#include "arrays/select/index.h"
#include "codes/err.h"
#include "core/functions/dfn.h"
#include "core/parse.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "operators/op.h"
#include "scalar/scal.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

namespace zalvor {

namespace {

using enum element_type;

// The keys stand in the left-argument register, or alone in the right one.
struct grouping {
    temp_entry keys;                     // the different ones, as they first occur
    std::vector<std::uint32_t> group_of; // each cell's key among them
    word groups;

    // The primitive that finds the different cells reads the right register and answers in the
    // result register, so both arguments are set aside while it runs and put back afterwards.
    grouping() {
        // This share keeps the keys at hand while the registers are emptied and refilled.
        temp_entry all{pock_share((reg.left.empty() ? reg.right : reg.left).value)}, left, right;
        const word cells = all->shape()[0];
        if (cells > UINT32_MAX) err_signal(err::limit);
        left.take(reg.left);
        right.take(reg.right);
        reg.right.share(all.value);
        static_cast<void>(prim_unique()); // runs no APL code
        keys.take(reg.result);
        reg.left.take(left);
        reg.right.take(right);
        // Resizing fills with 0, which is already the answer for cells without items: the rows of
        // a 3 by 0 table are all alike and make up group 0.
        group_of.resize(cells);
        groups = keys->shape()[0];
        const word cell_items = pock_shape_count(all->rank() - 1, all->shape() + 1);
        if (cells == 0 || cell_items == 0) return;
        // What is found for a cell is its position among the different keys, and that position is
        // the group number.
        cell_search(keys, all, cell_items).find_all([&](word first, word count, const word* positions) {
            std::copy_n(positions, count, group_of.begin() + std::ptrdiff_t(first));
        });
    }
};

// Groups of cells, or of positions, as a nested vector in the right-argument register.
void gather_groups(const grouping& g) {
    const word cells = g.group_of.size();
    // A counting sort. Each size is counted one place further on, so that running sums turn
    // next[group] into the start of that group. For groups 0 1 0, next is 0 2 1 after counting and
    // 0 2 3 after the sums; the starts are then 1 0 1 and the order is 0 2 1.
    std::vector<std::uint32_t> next(g.groups + 1);
    for (const std::uint32_t group : g.group_of) ++next[group + 1];
    temp_entry starts{pock_new(boolean, 1, cells)}, order{pock_new(int32, 1, cells)};
    pock_fill_bits(starts->data(), 0, false, cells);
    for (word i = 0; i < g.groups; ++i) {
        // A group has at least one cell, so its start lies within the vector and differs from the
        // others.
        set_bit_at(starts->data(), next[i], true);
        next[i + 1] += next[i];
    }
    const bool positions = reg.left.empty();
    // Positions that the operand is to see count from the index origin; those that only select
    // cells count from 0.
    const std::int32_t origin = positions ? quad_io() : 0;
    // Cells are taken in ascending order, so they keep their order within a group.
    for (word i = 0; i < cells; ++i) order->data<std::int32_t>()[next[g.group_of[i]]++] = std::int32_t(i) + origin;
    if (!positions) {
        reg.left.take(reg.right);
        reg.right.take(order);
        idx_select_cells(0);
        reg.right.take(reg.result);
    } else {
        reg.right.take(order);
    }
    reg.left.take(starts);
    prim_partitioned_enclose_axis(0);
    reg.right.take(reg.result);
    reg.left.release();
}

// What some operands give is known without calling them.
struct known_operand {
    enum kind { none, keys, tally, enclose, reduce } does = none;
    unsigned function = 0;
    bool last_axis = false;
    bool with_key = false; // ⍺,... or, for single keys the same, ⍺(...)

    // Compares the operand's tokens with a few fixed forms; whatever doesn't fit stays `none` and
    // is called. A special name takes two tokens, so {≢⍵} has three and {+⌿⍵} has four.
    explicit known_operand(held operand) {
        constexpr auto omega = std::uint8_t(special::omega), alpha = std::uint8_t(special::alpha);
        constexpr std::uint8_t name = token::special_name;
        if (operand == held::immediate(token::left_tack)) does = keys;
        if (!is_dfn(operand)) return;
        std::span<const std::uint8_t> t = dfn_sole_statement(operand);
        if (t.size() > 3 && t[0] == alpha && t[1] == name) {
            with_key = true;
            const bool group = t[2] == token::open_parenthesis && t.back() == token::close_parenthesis;
            if (!group && t[2] != token::comma) return;
            t = t.subspan(3, t.size() - 3 - group);
        }
        if (t.size() < 3 || t[t.size() - 2] != omega || t.back() != name) return;
        if (t.size() == 3 && t[0] == token::tally) does = tally;
        if (t.size() == 3 && t[0] == token::enclose && !with_key) does = enclose;
        if (t.size() != 4 || (t[1] != token::slash && t[1] != token::slash_first)) return;
        does = reduce;
        function = t[0];
        last_axis = t[1] == token::slash;
    }
};

void count_cells(const grouping& g) {
    std::int32_t* const counts = pock_new_shaped(reg.result, int32, 1, &g.groups)->data<std::int32_t>();
    std::fill_n(counts, g.groups, 0);
    for (const std::uint32_t group : g.group_of) ++counts[group];
}

// Items are read straight through, since cells lie one after the other. With rows of two items and
// groups 0 1 0, the first and third rows go into out[0] and out[1], the second into out[2] and
// out[3].
template <class Out, class In, class Combine>
void reduce_cells(const grouping& g, element_type type, Out start, Combine combine) {
    word shape[max_rank];
    std::copy_n(reg.right->shape(), reg.right->rank(), shape);
    // reduce_groups turns empty arguments away, so the length divided by isn't 0.
    const word cell = reg.right->item_count() / shape[0], count = cell * g.groups;
    shape[0] = g.groups;
    Out* const out = pock_new_shaped(reg.result, type, reg.right->rank(), shape)->data<Out>();
    const In* x = reg.right->data<In>();
    std::fill_n(out, count, start);
    for (const std::uint32_t group : g.group_of)
        for (Out *to = out + group * cell, *const end = to + cell; to != end; ++to) *to = combine(*to, Out(*x++));
    if constexpr (std::is_floating_point_v<Out>)
        if (!std::all_of(out, out + count, [](Out r) { return std::isfinite(r); })) err_signal(err::domain);
    pock_squeeze_slot(reg.result);
}

template <class T> bool reduce_numbers(const grouping& g, unsigned function) {
    using limits = std::numeric_limits<T>;
    const element_type type = reg.right->element();
    switch (function) {
    case token::plus: return reduce_cells<double, T>(g, float64, 0, std::plus<>()), true;
    case token::ceiling:
        return reduce_cells<T, T>(g, type, limits::lowest(), [](T a, T b) { return std::max(a, b); }), true;
    case token::floor: return reduce_cells<T, T>(g, type, limits::max(), [](T a, T b) { return std::min(a, b); }), true;
    default: return false;
    }
}

bool reduce_groups(const grouping& g, const known_operand& f) {
    // Reducing along the last axis joins the cells of a group only where these are single items,
    // so f/ is taken for vectors alone.
    if (reg.left.empty() || !reg.right->is_numeric() || reg.right->item_count() == 0 || decimal_arithmetic() ||
        reg.right->rank() > (f.last_axis ? 1 : 2))
        return false;
    unsigned function = f.function;
    // Among 0 and 1, "or" is the maximum and "and" the minimum. Bits are widened to bytes because
    // the loops read whole items.
    if (reg.right->element() == boolean) {
        if (function == token::or_) function = token::ceiling;
        if (function == token::and_) function = token::floor;
        pock_coerce_slot(reg.right, int8);
    }
    switch (reg.right->element()) {
    case int8: return reduce_numbers<std::int8_t>(g, function);
    case int16: return reduce_numbers<std::int16_t>(g, function);
    case int32: return reduce_numbers<std::int32_t>(g, function);
    case float64: return reduce_numbers<double>(g, function);
    default: return false;
    }
}

// Each key before the result for it.
void put_keys_before_result(const grouping& g) {
    const auto as_table = [](slot& s) {
        reg.right.take(s);
        static_cast<void>(prim_table());
        s.take(reg.result);
    };
    // The result leaves its register first, because as_table writes there. Three keys and three
    // counts become two tables of one column, then one of 3 by 2.
    temp_entry result;
    result.take(reg.result);
    as_table(result);
    reg.left.share(g.keys.value);
    as_table(reg.left);
    reg.right.take(result);
    prim_catenate_axis(1, false);
}

bool apply_known(const grouping& g, const known_operand& f) {
    // The key must be a single simple item to stand in a column before the results.
    if (g.groups == 0 || (f.with_key && (g.keys->rank() > 1 || g.keys->is_nested()))) return false;
    switch (f.does) {
    case known_operand::keys: reg.result.share(g.keys.value); return true;
    case known_operand::tally: count_cells(g); break;
    case known_operand::enclose:
        gather_groups(g);
        reg.result.take(reg.right);
        return true;
    case known_operand::reduce:
        if (!reduce_groups(g, f)) return false;
        break;
    default: return false;
    }
    if (f.with_key) put_keys_before_result(g);
    return true;
}

} // namespace

action op_key() {
    const auto is_list = [](const slot& s) { return s->is_array() && s->rank() != 0; };
    if (!is_list(reg.right) || (!reg.left.empty() && !is_list(reg.left))) err_signal(err::rank);
    slot& keys = reg.left.empty() ? reg.right : reg.left;
    if (keys->shape()[0] != reg.right->shape()[0]) err_signal(err::length);
    pock_squeeze_slot(keys);
    if (!exec_is_function(reg.function.as<code_cell>()->left)) err_signal(err::syntax);
    {
        // The block lets go of the keys and the group numbers before the operand is called.
        const grouping g;
        if (apply_known(g, known_operand(exec_unwrapped(reg.function.as<code_cell>()->left)))) return action::act_none;
        gather_groups(g);
        // The groups step aside because enclosing the keys needs the right register and answers in
        // the result register.
        temp_entry groups;
        groups.take(reg.right);
        reg.right.share(g.keys.value);
        prim_enclose_trailing(g.keys->rank() - 1);
        reg.left.take(reg.result);
        reg.right.take(groups);
    }
    return op_apply_to_cells(reg.function.as<code_cell>()->left);
}

} // namespace zalvor
