/*
 * Sorts cells into groups with equal keys and hands out the groups' sizes, cells or positions. The
 * constructor chooses between two ways: short keys index a table by their own value, while others
 * are searched once and leave a group number for each cell. Tallies and walks over the cells then
 * rely on that table, whichever way it was filled. Gathering usually makes an array of the final
 * length for each group, then walks the cells in order and adds each at the end of its group. It
 * uses up the argument registers, so whatever else needs them must come before.
 */
#include "operators/key/key_groups.h"

#include "arrays/partition.h"
#include "arrays/replicate.h"
#include "arrays/runs.h"
#include "arrays/search/radix.h"
#include "arrays/search/search.h"
#include "arrays/search/sets.h"
#include "arrays/select/index.h"
#include "codes/err.h"
#include "core/doors/call_primitive.h"
#include "kernels/kern_table.h"
#include "memory/heap/stretches.h"
#include "memory/values/pockutil.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

using enum element_type;

namespace {

// The processor foresees where a few arrays grow, but not where hundreds do.
template <class T> void append(T*& end, T item) {
    constexpr word cache_line = 64;
    __builtin_prefetch(reinterpret_cast<const std::uint8_t*>(end) + cache_line, 1);
    *end++ = item;
}

} // namespace

// Positions are stored as int32 and may count from 1, so the last one, equal to the number of
// cells, must still fit.
key_groups::key_groups(const slot& all_keys) : cells(all_keys->shape()[0]), all_(pock_share(all_keys.value)) {
    if (cells >= INT32_MAX) err_signal(err::limit);
    const word cell_items = pock_shape_count(all_->rank() - 1, all_->shape() + 1);
    // The shift gives the bits in a whole cell: two items of 8 bits make 16, and such a pair can
    // lead into the table as one value.
    if (!key_slot_map(cell_items << info_of(all_->element()).log2_bits)) key_group_ids(cell_items);
    groups = keys->shape()[0];
}

word key_groups::own_value(word group) const {
    // The first cell's bit belongs to group 0 and the opposite bit to group 1. If the first bit is
    // 1, group 0 stands for 1 and group 1 for 0.
    if (key_bytes_ == bits) return bit_at(all_->data(), 0) ^ group;
    return key_bytes_ == 1 ? keys->data()[group] : keys->data<std::uint16_t>()[group];
}

// Short keys lead into a table with a place for every value that they can have.
bool key_groups::key_slot_map(word cell_bits) {
    constexpr word fewest_for_bytes = 64, fewest_for_pairs = 8192; // that are worth such a table
    if (cell_bits == 1 && cells != 0) key_bytes_ = bits;
    if (cell_bits == 8 && cells >= fewest_for_bytes) key_bytes_ = 1;
    if (cell_bits == 16 && cells >= fewest_for_pairs) key_bytes_ = 2;
    if (key_bytes_ == searched) return false;
    keys.set(exec_call_primitive(same_unique, held{}, all_.value));
    if (keys->element() != all_->element() && key_bytes_ != bits) { // they are no longer what they were
        key_bytes_ = searched;
        return false;
    }
    // That is 2, 256 or 65536 places. Values that don't occur keep 0, but no cell ever leads to
    // them.
    table_.resize(key_bytes_ == bits ? 2 : word(1) << 8 * key_bytes_);
    for (word group = 0, n = keys->shape()[0]; group < n; ++group) table_[own_value(group)] = std::uint32_t(group);
    return true;
}

void key_groups::key_group_ids(word cell_items) {
    ws_append(table_, cells, 0);
    // Cells without items are all alike, so the zeros just written already put each in group 0.
    if (cells == 0 || cell_items == 0) return keys.set(exec_call_primitive(same_unique, held{}, all_.value));
    temp_entry first{pock_new(boolean, 1, cells)};
    pock_fill_bits(first->data(), 0, false, cells);
    search_mark_first(all_, cell_items, first, table_.data());
    // The marks keep the first cell of each group, so the keys come out in the order of the group
    // numbers.
    keys.set(exec_call_primitive(prim_replicate_first, first.value, all_.value));
}

std::vector<std::uint32_t> key_groups::key_tally() const {
    const auto count = [&](word range, const auto* values) {
        return count_keys(cells, range, [=](word i) { return values[i]; });
    };
    if (key_bytes_ == searched) return count(groups, table_.data());
    std::vector<std::uint32_t> of_value, of_group(groups);
    if (key_bytes_ == bits) {
        const auto ones = std::uint32_t(kernels::kern_table.count_ones(all_->data(), 0, cells));
        of_value = {std::uint32_t(cells) - ones, ones};
    } else {
        const word values = table_.size();
        of_value = key_bytes_ == 1 ? count(values, all_->data()) : count(values, all_->data<std::uint16_t>());
    }
    // The counts so far are by value and are now put in group order. With 3 ones among 8 bits they
    // are 5 3; if the first bit is 1, the groups get 3 5.
    for (word group = 0; group < groups; ++group) of_group[group] = of_value[own_value(group)];
    return of_group;
}

// The result with an array for each group, as long as the group; the answer tells where their items go.
std::vector<std::uint8_t*> key_groups::make_groups(element_type type, unsigned rank, const word* model) {
    word shape[max_rank];
    std::copy_n(model, rank, shape);
    const std::vector<std::uint32_t> counts = key_tally();
    reg.result.set(pock_new(nested, 1, groups));
    for (word group = 0; group < groups; ++group) {
        temp_entry made;
        shape[0] = counts[group];
        pock_new_shaped(made, type, rank, shape)->type |= type_flag::keep_type; // until it has its items
        reg.result->items()[group] = made.give();
    }
    std::vector<std::uint8_t*> next(groups);
    // Addresses are taken in a second pass, once nothing more is allocated that could move the
    // arrays.
    for (word group = 0; group < groups; ++group) {
        reg.result->items()[group]->type &= ~type_flag::keep_type;
        next[group] = reg.result->items()[group]->data();
    }
    return next;
}

void key_groups::key_index_groups() {
    reg.right.release();
    if (groups == 0) {
        reg.result.set(pock_new(nested, 1, 0));
        // An empty nested vector still holds one item, which shows what its items would be like.
        reg.result->items()[0] = pock_empty_numeric();
        return;
    }
    std::vector<std::uint8_t*> places = make_groups(int32, 1, &cells);
    each_cell([next = reinterpret_cast<std::int32_t**>(places.data()), origin = quad_io()](word cell, word group) {
        append(next[group], std::int32_t(cell) + origin);
    });
}

void key_groups::gather_cells() {
    reg.left.release();
    const element_type type = reg.right->element();
    // Bits of one cell needn't begin at a byte, so they can't be copied as below. Turning empty
    // arguments away also keeps `cells` from being 0 in the division.
    if (type == boolean || type == nested || reg.right->item_count() == 0) return gather_by_positions();
    const word bytes = reg.right->item_count() / cells * info_of(type).bytes;
    std::vector<std::uint8_t*> places = make_groups(type, reg.right->rank(), reg.right->shape());
    const bool has_unit = with_unit(bytes, [&](auto sample) {
        using unit = decltype(sample);
        each_cell([next = reinterpret_cast<unit**>(places.data()),
                   from = reg.right->data<unit>()](word cell, word group) { append(next[group], from[cell]); });
    });
    // No unit is as wide as the cell, so its bytes are copied and the group's place moves on by as
    // many.
    if (!has_unit)
        each_cell([&, from = reg.right->data()](word cell, word group) {
            copy_bytes(std::exchange(places[group], places[group] + bytes), from + cell * bytes, bytes);
        });
    reg.right.release();
}

// The cells are brought into the order of their groups, and cut apart.
void key_groups::gather_by_positions() {
    std::vector<std::uint32_t> next = key_tally();
    std::exclusive_scan(next.begin(), next.end(), next.begin(), 0u);
    temp_entry starts{pock_new(boolean, 1, cells)}, order{pock_new(int32, 1, cells)};
    pock_fill_bits(starts->data(), 0, false, cells);
    // The starts must be marked before the walk below, which moves each entry of `next` to the end
    // of its group. Sizes 2 1 give starts at 0 and 2.
    for (const std::uint32_t start : next) set_bit_at(starts->data(), start, true);
    each_cell([&, to = order->data<std::int32_t>()](word cell, word group) { to[next[group]++] = std::int32_t(cell); });
    reg.left.take(reg.right);
    reg.right.take(order);
    idx_select_cells(0);
    reg.right.take(reg.result);
    reg.left.take(starts);
    prim_partitioned_enclose_axis(0);
    reg.left.release();
    reg.right.release();
}

} // namespace zalvor
