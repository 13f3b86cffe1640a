/*
 * Reads from and stores into arrays at places given by index lists, by ready positions or by
 * evenly spaced places. Each of these is first turned into a selection: the shape of the result,
 * an offset and a few runs whose positions are multiplied by strides. A walk over the runs then
 * numbers the selected cells in ravel order, and the loops for gathering and scattering differ
 * only in what they do at each place. Lists are checked against their axis during planning, so the
 * walks don't check again. A single item takes a shorter way, as its offset is already its place.
 */
#include "arrays/select/index.h"

#include "arrays/mixed.h"
#include "arrays/prototypes.h"
#include "arrays/runs.h"
#include "arrays/select/store.h"
#include "codes/messages/general_messages.h"
#include "kernels/kern_table.h"
#include "memory/heap/long_work.h"
#include "memory/heap/mapped.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"

#include <algorithm>
#include <bit>

namespace zalvor {

using enum element_type;

word idx_single_position(slot& list, word origin, word length) {
    // Below the origin the unsigned difference wraps to a huge number, so one comparison catches
    // both ends: with origin 1, index 0 becomes 2⁶⁴ - 1.
    const word position = local_acc(list, value_type::index).unsigned64 - origin;
    if (position >= length) throw idx_position_outside();
    return position;
}

apl_error idx_position_outside() { return {err::index, why::none, 0, __FILE__, __LINE__, {}}; }

namespace {

// Positions along an axis, or along several neighbouring ones that are taken whole.
struct run {
    // This points to the slot and not to the array in it, because an allocation may move the
    // array. The slot has to outlive the run.
    const slot* list; // none: every position
    word count, stride;
    word turn = 0; // without a list: the position that comes first; after the last one it goes on with 0

    bool is_in_order() const { return !list && turn == 0; }
};

// There may be fewer runs than axes: single positions only add to the offset, axes of length 1
// need nothing, and neighbouring whole axes merge. A list of rank 2 gives two axes but one run.
struct selection {
    unsigned rank = 0, runs = 0;
    word shape[max_rank], count = 1;
    word offset = 0; // what single positions add up to
    run run_at[max_rank];
    word cell = 1;         // items that are moved together; offset and strides count in cells
    bool may_stop = false; // by an interrupt, half done

    // The rows of a matrix, for example, go as they are.
    void make_cells() {
        // Needs a last run that is contiguous and in order, with the offset and all other strides
        // multiples of its length. For m[2 1;] with 4 columns, the list has stride 4 and the
        // columns are 4 with stride 1: the cell becomes 4 items, the list's stride 1, and one run
        // is left. Callers have dealt with empty selections before, so the length isn't 0.
        if (runs == 0 || !run_at[runs - 1].is_in_order() || run_at[runs - 1].stride != 1) return;
        const auto size = std::int64_t(run_at[runs - 1].count); // signed: strides may be negative, as in (⊖x)←v
        const auto parts_cell = [=](const run& r) { return std::int64_t(r.stride) % size != 0; };
        if (offset % word(size) != 0 || std::any_of(run_at, run_at + runs - 1, parts_cell)) return;
        cell = word(size);
        --runs;
        for (unsigned i = 0; i < runs; ++i) run_at[i].stride = word(std::int64_t(run_at[i].stride) / size);
        offset /= cell;
    }
    // The numbers in the lists count from the origin. From here on the offset makes up for that.
    void count_from(word origin) {
        // With origin 1 and stride 4, the offset falls by 4, and index 3 leads to 3 × 4 - 4 = 8.
        // The offset may wrap below 0, and then it can't be divided into cells any more, so
        // make_cells has to come first.
        for (unsigned i = 0; i < runs; ++i)
            if (run_at[i].list) offset -= origin * run_at[i].stride;
    }
};

template <class T> void check_range(const pocket* list, word origin, word length) {
    // The row of the kernel table follows from the item size: 0 for int8, 1 for int16 and 2 for
    // int32.
    constexpr unsigned row = std::countr_zero(sizeof(T));
    const auto& extreme = kernels::kern_table.extreme;
    const T* items = list->data<T>();
    for (word left = list->item_count(), n; left != 0; left -= n, items += n) {
        n = std::min<word>(left, 4096); // read from the cache the second time
        T low, high;
        extreme[0][row](&high, items, n);
        extreme[1][row](&low, items, n);
        // The lowest is compared as a signed number, which catches negative indices. After that
        // the highest can't lie below the origin, and its difference doesn't wrap.
        if (std::int64_t(low) < std::int64_t(origin) || word(high) - origin >= length) throw idx_position_outside();
    }
}

// Any other numbers become int64 that count from the origin.
void read_list(slot& list, word origin, word length) {
    const word count = list->item_count();
    temp_entry made{pock_new(int64, 1, count)};
    local_acc from(list, value_type::index);
    for (word i = 0; i < count; ++i) {
        ws_work_on();
        from.next();
        if (from.unsigned64 - origin >= length) throw idx_position_outside();
        made->data<word>()[i] = from.unsigned64;
    }
    list.take(made);
}

// The walks read lists of bytes or wider items, so bits are spread to int8. The range check needs
// only to know whether a 0 and whether a 1 occurred.
void spread_bits(slot& list, word origin, word length) {
    const word count = list->item_count();
    temp_entry made{pock_new(int8, 1, count)};
    const std::uint8_t* const bits = list->data();
    std::uint8_t* const items = made->data();
    bool zero = false, one = false;
    for (word i = 0; i < count; ++i) {
        items[i] = bit_at(bits, i);
        zero |= !items[i];
        one |= items[i];
    }
    // A 0 is valid only with origin 0 and an axis that isn't empty. A 1 needs length 1 with origin
    // 1, and length 2 with origin 0.
    if ((zero && (origin == 1 || length == 0)) || (one && 1 - origin >= length)) throw idx_position_outside();
    list.take(made);
}

// Afterwards the list is one of whole numbers that lie within the axis.
void prepare_list(slot& list, word origin, word length) {
    pock_squeeze(list.get());
    const word count = list->item_count();
    // An empty list keeps its type, whatever it is: it makes the whole selection empty, and its
    // items are never read.
    if (count == 0) return;
    switch (list->element()) {
    case boolean: return spread_bits(list, origin, length);
    case int8: return check_range<std::int8_t>(list.get(), origin, length);
    case int16: return check_range<std::int16_t>(list.get(), origin, length);
    case int32: return check_range<std::int32_t>(list.get(), origin, length);
    default: return read_list(list, origin, length);
    }
}

void add_axis(selection& s, word length) {
    if (s.rank == max_rank) err_signal(err::limit, why::rank_of_result_would_exceed_maximum);
    s.shape[s.rank++] = length;
}

void add_whole_axis(selection& s, word length, word stride, word turn = 0) {
    add_axis(s, length);
    if (length == 1) return;
    if (s.runs != 0) {
        run& last = s.run_at[s.runs - 1];
        // The outer run has to step by exactly the length of this axis. Shape 2 3 4 has strides 12
        // 4 1: 12 = 3 × 4 merges to 6 with stride 4, and 4 = 4 × 1 to 24 with stride 1. A turn of
        // the outer run grows by the same factor, but a turned inner axis can't merge, as it
        // starts again in each row.
        if (!last.list && turn == 0 && last.stride == length * stride) {
            last.count *= length;
            last.turn *= length;
            last.stride = stride;
            return;
        }
    }
    s.run_at[s.runs++] = {nullptr, length, stride, turn};
}

void plan_selection(selection& s, const pocket* array, index_lists& lists, word origin) {
    const unsigned rank = array->rank();
    if (rank == 0 || lists.size() != rank) err_signal(err::rank);
    word lengths[max_rank], strides[max_rank];
    std::copy_n(array->shape(), rank, lengths);
    // The strides are those of ravel order, so shape 2 3 4 gives 12 4 1.
    for (word i = rank, stride = 1; i-- != 0; stride *= lengths[i]) strides[i] = stride;

    for (unsigned i = 0; i < rank; ++i) {
        slot& list = lists[i];
        if (list.empty()) {
            add_whole_axis(s, lengths[i], strides[i]);
            continue;
        }
        exec_resolve_cell(list);
        if (!list.is_pocket() || !list->is_plain()) err_signal(err::domain);
        // The axes of the list take the place of the indexed one, even if it has only one item:
        // x[,3] is a vector of length 1.
        for (unsigned a = 0; a < list->rank(); ++a) add_axis(s, list->shape()[a]);
        const word count = list->item_count();
        if (count == 1) {
            // The origin is already taken off here, unlike in lists that become runs, for which
            // count_from does it later.
            s.offset += idx_single_position(list, origin, lengths[i]) * strides[i];
            continue;
        }
        prepare_list(list, origin, lengths[i]);
        s.run_at[s.runs++] = {&list, count, strides[i]};
    }
    s.count = pock_shape_count(s.rank, s.shape);
}

// The list of picked places, if there is one, has to stay in the slot.
selection selection_of(const even_places& places, slot& picked) {
    // The selection points to this slot, so the caller declares it first and keeps it as long as
    // the selection. These places count from 0, and callers use origin 0 for them.
    if (!places.picked.empty()) picked.set(pock_from_vector(int64, places.picked.data(), places.picked.size()));
    selection s;
    s.offset = places.first;
    for (unsigned axis = 0; axis < places.rank; ++axis) {
        const word length = places.shape[axis], step = word(places.step[axis]);
        if (axis != places.uneven_axis || picked.empty()) {
            add_whole_axis(s, length, step, axis == places.uneven_axis ? places.turn : 0);
        } else {
            add_axis(s, length);
            s.run_at[s.runs++] = {&picked, length, step};
        }
    }
    s.count = places.count();
    return s;
}

word position_in(const run& r, word i) {
    // Wraps round without a division: 5 positions with turn 2 go 2 3 4 0 1. The turn must not
    // exceed the count.
    if (!r.list) return i < r.count - r.turn ? i + r.turn : i + r.turn - r.count;
    const pocket* const list = r.list->get();
    switch (list->element()) {
    case int8: return word(std::int64_t(list->data<std::int8_t>()[i]));
    case int16: return word(std::int64_t(list->data<std::int16_t>()[i]));
    case int32: return word(std::int64_t(list->data<std::int32_t>()[i]));
    default: return list->data<word>()[i];
    }
}

// Goes through all runs but the last and tells where the last one begins each time.
template <class Row> void each_row(const selection& s, unsigned level, word offset, const Row& row) {
    // The last run is left to the row function, so the recursion costs once per row and not once
    // per cell.
    if (level + 1 >= s.runs) return row(offset);
    const run& r = s.run_at[level];
    for (word i = 0; i < r.count; ++i) each_row(s, level + 1, offset + position_in(r, i) * r.stride, row);
}

// Gives the position of each cell from a list of indices. `from` moves the beginning, so a walk
// can count from 0 even when it starts in the middle of a run.
template <class T> struct listed {
    const T* items;
    word operator()(word i) const { return word(std::int64_t(items[i])); }
    listed from(word i) const { return {items + i}; }
};
// Does the same without a list. As its type is known when compiling, the loops can copy contiguous
// cells in one piece.
struct counted {
    word first = 0;
    word operator()(word i) const { return first + i; }
    counted from(word i) const { return {first + i}; }
};

// Calls walk(at, stride, offset, number, count) for every series of cells: their places are offset + at(i) × stride for
// each i below the count, and they are numbered on from the number given. Nothing may allocate meanwhile.
template <class Walk> void each_series(const selection& s, Walk&& walk) {
    // Without runs there is just one cell, at the offset: a single item, or a block that
    // make_cells took as a whole.
    if (s.runs == 0) return walk(counted{}, word(1), s.offset, word(0), word(1));
    const run& last = s.run_at[s.runs - 1];
    const auto go = [&](auto at) {
        // Numbers run on from one row to the next, so they are also the places in the result or
        // among the values.
        word number = 0;
        const auto go_from = [&](word start, word end, word offset) {
            constexpr word longest = 1 << 20; // some milliseconds, if they lie far apart
            for (word count; start < end; start += count, number += count) {
                // The long loop is cut into pieces so that a gather can be interrupted between
                // them.
                if (s.may_stop) ws_work_on();
                count = std::min(longest, end - start);
                walk(at.from(start), last.stride, offset, number, count);
            }
        };
        each_row(s, 0, s.offset, [&](word offset) {
            // A turned run goes from the turn to its end and then from 0 up to the turn. For a
            // list the turn is 0 and the second part is empty.
            go_from(last.turn, last.count, offset);
            go_from(0, last.turn, offset);
        });
    };
    if (!last.list) return go(counted{});
    const pocket* const list = last.list->get();
    switch (list->element()) {
    case int8: return go(listed<std::int8_t>{list->data<std::int8_t>()});
    case int16: return go(listed<std::int16_t>{list->data<std::int16_t>()});
    case int32: return go(listed<std::int32_t>{list->data<std::int32_t>()});
    default: return go(listed<std::int64_t>{list->data<std::int64_t>()});
    }
}

// Calls move(place, number) for every cell, in order.
template <class Move> void each_cell(const selection& s, Move move) {
    each_series(s, [&](auto at, word stride, word offset, word number, word count) {
        for (word i = 0; i < count; ++i) move(offset + at(i) * stride, number + i);
    });
}

// The loops that matter most: one unit for each cell, to and from places given by a list.
template <class Unit> void gather_columns(const selection& s, const Unit* source, Unit* result) {
    // Goes down one column at a time instead of along the rows, with few columns a short inner
    // loop for every row would cost more than the copying. The result is the same, because each
    // cell's number is computed from its row and column.
    constexpr word stretch = 512; // of rows, which stay in the cache from one column to the next
    const run &rows = s.run_at[0], &columns = s.run_at[1];
    const word from_step = rows.stride, to_step = columns.count;
    for (word first = 0; first < rows.count; first += stretch)
        for (word j = 0; j < columns.count; ++j) {
            const Unit* const from = source + s.offset + position_in(columns, j) * columns.stride;
            for (word i = first, end = std::min(first + stretch, rows.count); i < end; ++i)
                result[i * to_step + j] = from[i * from_step];
        }
}
template <class At> constexpr bool is_counted = std::is_same_v<At, counted>;

template <class Unit> void copy_units(Unit* to, const Unit* from, word count) {
    copy_bytes(reinterpret_cast<std::uint8_t*>(to), reinterpret_cast<const std::uint8_t*>(from), count * sizeof(Unit));
}

template <class Unit> void gather_units(const selection& s, const Unit* source, Unit* result) {
    constexpr word few_columns = 8;
    // The rows have to be in order without a list, as the column loop multiplies the row number
    // directly by the stride.
    if (s.runs == 2 && s.run_at[0].is_in_order() && s.run_at[1].count <= few_columns)
        return gather_columns(s, source, result);
    each_series(s, [=](auto at, word stride, word offset, word number, word count) {
        const Unit* const from = source + offset;
        Unit* const to = result + number;
        if (is_counted<decltype(at)> && stride == 1)
            copy_units(to, from + at(0), count);
        else if (stride == 1)
            for (word i = 0; i < count; ++i) to[i] = from[at(i)];
        else
            for (word i = 0; i < count; ++i) to[i] = from[at(i) * stride];
    });
}
template <class Unit> void fill_units(const selection& s, Unit* target, Unit value) {
    each_series(s, [=](auto at, word stride, word offset, word, word count) {
        Unit* const to = target + offset;
        if (is_counted<decltype(at)> && stride == 1)
            units_fill(to + at(0), value, count);
        else if (stride == 1)
            for (word i = 0; i < count; ++i) to[at(i)] = value;
        else
            for (word i = 0; i < count; ++i) to[at(i) * stride] = value;
    });
}
// Stores in ascending order of the numbers, so if a list names a place twice the last value stays:
// x[1 1]←5 6 leaves 6.
template <class Unit> void scatter_units(const selection& s, Unit* target, const Unit* values) {
    each_series(s, [=](auto at, word stride, word offset, word number, word count) {
        Unit* const to = target + offset;
        const Unit* const from = values + number;
        if (is_counted<decltype(at)> && stride == 1)
            copy_units(to + at(0), from, count);
        else if (stride == 1)
            for (word i = 0; i < count; ++i) to[at(i)] = from[i];
        else
            for (word i = 0; i < count; ++i) to[at(i) * stride] = from[i];
    });
}

void gather_bits(const selection& s, const std::uint8_t* source, std::uint8_t* result) {
    each_series(s, [=](auto at, word stride, word offset, word number, word count) {
        const auto bit = [=](word i) { return bit_at(source, offset + at(i) * stride); };
        if constexpr (is_counted<decltype(at)>)
            if (stride == 1) return pock_copy_bits(result, number, source, offset + at(0), count);
        word i = 0;
        // Whole bytes can be written only where the series starts on a byte of the result. With
        // rows of 10 the second one starts at bit 10 and sets its bits singly, which keeps those
        // of the first row.
        if (number % 8 == 0)
            for (; i + 8 <= count; i += 8) {
                unsigned byte = 0;
                for (unsigned k = 0; k < 8; ++k) byte = byte << 1 | bit(i + k);
                result[(number + i) / 8] = std::uint8_t(byte);
            }
        for (; i < count; ++i) set_bit_at(result, number + i, bit(i));
    });
}

// A short vector, such as the text of which a long list picks characters, stays in a register.
bool gather_from_short(const selection& s, const pocket* source, void* to) {
    // Kind 0 is for bits, 1 for bytes and 2 for items of two bytes. Other sizes give a number
    // above 2 and are refused.
    const unsigned log2_bits = info_of(source->element()).log2_bits, kind = log2_bits == 0 ? 0 : log2_bits - 2;
    const slot* const list = s.runs == 1 ? s.run_at[0].list : nullptr;
    if (!list || (*list)->element() != int8 || source->rank() != 1 || kind > 2 || s.count < 64) return false;
    // After count_from the offset is minus the origin, so `first` is the origin. With origin 1 the
    // table keeps an unused entry in front, so 15 characters fit into its 16 bytes but 16 don't.
    const word first = 0 - s.offset, length = source->item_count(); // indices count from there
    if (first > 1 || (first + length) << log2_bits > 128) return false;
    std::uint8_t table[16] = {};
    if (log2_bits == 0)
        pock_copy_bits(table, first, source->data(), 0, length);
    else
        std::memcpy(table + (first << log2_bits >> 3), source->data(), length << log2_bits >> 3);
    kernels::kern_table.gather_short[kind](to, (*list)->data<std::int8_t>(), table, s.count);
    return true;
}

void gather(selection& s, const pocket* source, pocket* result) {
    if (gather_from_short(s, source, result->data())) return;
    s.may_stop = !source->is_nested(); // whose items get their references counted when all are there
    // The size of a cell picks the loop: a row of 4 int16 items is 64 bits and moves as one unit
    // of 8 bytes, while a row of 5 booleans isn't whole bytes and is copied as bits. Sizes without
    // a unit go through memcpy.
    const word bits = s.cell << info_of(source->element()).log2_bits;
    const std::uint8_t* const from = source->data();
    std::uint8_t* const to = result->data();
    if (bits == 1) return gather_bits(s, from, to);
    if (bits % 8 != 0)
        return each_cell(s, [=](word at, word n) { pock_copy_bits(to, n * bits, from, at * bits, bits); });
    const bool has_unit = with_unit(bits / 8, [&](auto sample) {
        using unit = decltype(sample);
        gather_units(s, reinterpret_cast<const unit*>(from), reinterpret_cast<unit*>(to));
    });
    if (!has_unit)
        each_cell(s, [=, bytes = bits / 8](word at, word n) { std::memcpy(to + n * bytes, from + at * bytes, bytes); });
}

void scatter_bits(const selection& s, std::uint8_t* to, const std::uint8_t* from, bool single) {
    // The single value is read once, before anything is stored.
    each_series(s, [=, value = bit_at(from, 0)]<class At>(At at, word stride, word offset, word number, word count) {
        if constexpr (is_counted<At>)
            if (stride == 1) {
                const word start = offset + at(0);
                return single ? pock_fill_bits(to, start, value, count)
                              : pock_copy_bits(to, start, from, number, count);
            }
        for (word i = 0; i < count; ++i)
            set_bit_at(to, offset + at(i) * stride, single ? value : bit_at(from, number + i));
    });
}

// Mirrors gather with source and target exchanged. may_stop stays false for stores, so no
// interrupt is let in between the pieces and the array isn't left half assigned.
void scatter(const selection& s, pocket* array, const pocket* values, bool single) {
    const word bits = s.cell << info_of(array->element()).log2_bits;
    std::uint8_t* const to = array->data();
    const std::uint8_t* const from = values->data();
    if (bits == 1) return scatter_bits(s, to, from, single);
    if (bits % 8 != 0)
        return each_cell(s, [=](word at, word n) { pock_copy_bits(to, at * bits, from, n * bits, bits); });
    const bool has_unit = with_unit(bits / 8, [&](auto sample) {
        using unit = decltype(sample);
        const auto targets = reinterpret_cast<unit*>(to);
        const auto sources = reinterpret_cast<const unit*>(from);
        if (single) return fill_units(s, targets, *sources);
        scatter_units(s, targets, sources);
    });
    if (!has_unit)
        each_cell(s, [=, bytes = bits / 8](word at, word n) { std::memcpy(to + at * bytes, from + n * bytes, bytes); });
}

void take_single_item(const selection& s) {
    // With a count of 1 there are no runs, so the offset alone is the place, counted from 0. The
    // result still gets the shape of the indices, as for x[1 1⍴3].
    reg.right.set(pock_item_at(reg.left, s.offset));
    prim_enclose_in_slot(reg.right);
    if (s.rank == 0)
        reg.result.take(reg.right);
    else
        prim_reshape_keep_items(s.rank, s.shape);
}

void select_items(selection& s, word origin) {
    pocket* const made = pock_new_shaped(reg.result, reg.left->element(), s.rank, s.shape);
    if (s.count == 0) {
        // An empty nested array keeps its prototype in the first item. The result is looked up
        // again through its register, because making the prototype may have moved it.
        if (made->is_nested()) {
            temp_entry prototype{prim_prototype(reg.left)};
            reg.result->items()[0] = prototype.give();
        }
        return pock_simplify(reg.result);
    }
    s.make_cells();
    s.count_from(origin);
    gather(s, reg.left.get(), made);
    // The items were copied as plain references. Now that all are in place, the result is counted
    // as another holder of them.
    items_share(made);
    pock_simplify(reg.result);
}

// Counting from 0, booleans choose between the first two major cells. False when the kernels don't know such cells.
bool select_by_bits(index_lists& lists) {
    const pocket *const array = reg.left.get(), *const bits = lists[0].get();
    if (lists[0].empty() || !bits->is_plain() || bits->element() != boolean || bits->item_count() < 2) return false;
    // With at least two major cells both 0 and 1 are valid, so the bits need no range check.
    if (array->is_nested() || array->element() == boolean || array->shape()[0] < 2) return false;
    for (unsigned i = 1; i < lists.size(); ++i)
        if (!lists[i].empty()) return false;
    const unsigned outer = bits->rank(), inner = array->rank() - 1;
    // The kernels are chosen by the cell size, a power of two up to 8 bytes: a row of 4 int8 items
    // has 4 bytes and takes kernel 2. An empty cell has 0 bytes and is refused as well.
    const word cell = pock_shape_count(inner, array->shape() + 1) * info_of(array->element()).bytes;
    if (!std::has_single_bit(cell) || cell > 8 || outer + inner > max_rank) return false;
    word shape[max_rank];
    // The shape of the bits comes first and that of a major cell after it: 3 bits and rows of 4
    // give 3 4.
    std::copy_n(array->shape() + 1, inner, std::copy_n(bits->shape(), outer, shape));
    pocket* const made = pock_new_shaped(reg.result, array->element(), outer + inner, shape);
    kernels::kern_table.bool_select[std::countr_zero(cell)](made->data(), lists[0]->data(), reg.left->data(),
                                                            lists[0]->item_count());
    return true;
}

} // namespace

temp_entry& index_lists::add() {
    // The new entry is empty, which stands for a whole axis until the caller puts a list into it.
    if (size_ == max_rank) err_signal(err::rank);
    return *new (room_[size_++]) temp_entry;
}

void idx_select(index_lists& lists, word origin) {
    pock_require_array(reg.left);
    // The rank and the number of lists are compared first because the quick way reads the first
    // list and the first axis. If they don't fit, planning signals the error.
    if (origin == 0 && reg.left->rank() != 0 && lists.size() == reg.left->rank() && select_by_bits(lists)) return;
    selection s;
    plan_selection(s, reg.left.get(), lists, origin);
    if (s.count == 1) return take_single_item(s);
    select_items(s, origin);
}

void idx_positions(index_lists& lists, word origin) {
    selection s;
    plan_selection(s, reg.left.get(), lists, origin);
    word* const to = pock_new_shaped(reg.result, int64, s.rank, s.shape)->data<word>();
    // The result must stay int64 even if its numbers are small, because idx_gather reads its items
    // as words without asking for their type.
    reg.result->type |= type_flag::keep_type;
    if (s.count == 0) return;
    s.count_from(origin);
    each_cell(s, [=](word at, word n) { to[n] = at + 1; });
}

// Takes places in ravel order, counted from 1 as idx_positions writes them. Whatever their rank,
// they form one run with stride 1 over the whole array, and they aren't checked against its size.
void idx_gather(const slot& positions) {
    selection s;
    s.rank = positions->rank();
    std::copy_n(positions->shape(), s.rank, s.shape);
    s.count = positions->item_count();
    if (s.count == 1) {
        s.offset = *positions->data<word>() - 1;
        return take_single_item(s);
    }
    s.run_at[s.runs++] = {&positions, s.count, 1};
    select_items(s, 1);
}

void idx_gather(const even_places& places) {
    temp_entry picked;
    selection s = selection_of(places, picked);
    if (s.count == 1) return take_single_item(s);
    select_items(s, 0);
}

void idx_list_places(slot& positions, const even_places& places) {
    pock_new_shaped(positions, int64, places.rank, places.shape)->type |= type_flag::keep_type;
    temp_entry picked;
    const selection s = selection_of(places, picked);
    // The address is taken only now, because selection_of may allocate and so move the positions.
    word* const to = positions->data<word>();
    if (s.count != 0) each_cell(s, [=](word at, word n) { to[n] = at + 1; });
}

namespace {

// `near` is a guess at the last place that is written. From there a nested array is searched for an item that keeps it
// nested.
void store_selected(slot& array, selection& s, word origin, word near, slot& value) {
    // The store is set up before any address in the array is taken; the scatter looks up both
    // array and values afterwards.
    item_store store(array, value, s.count);
    if (array->is_nested()) {
        s.count_from(origin);
        return store.put_items(near, [&](auto visit) { each_cell(s, visit); });
    }
    const bool single = store.items->item_count() == 1;
    // A single value has only one item to copy, so the cells stay single items and are filled one
    // by one. For several values whole cells can be moved.
    if (!single) s.make_cells();
    s.count_from(origin);
    scatter(s, array.get(), store.items.get(), single);
}

} // namespace

void idx_store_selected(slot& array, index_lists& lists, word origin, slot& value) {
    if (map_is_mapped(array.get())) // its indices must not change while they are used
        for (unsigned i = 0; i < lists.size(); ++i)
            if (lists[i].is_pocket() && map_is_mapped(lists[i].get())) pock_unshare(lists[i]);
    selection s;
    plan_selection(s, array.get(), lists, origin);
    // The indices are checked before the shape of the value, and an empty selection still requires
    // a value that conforms.
    iass_check_conform(s.rank, s.shape, value);
    if (s.count == 0) return;
    if (s.count == 1) return iass_store_one(array, s.offset, value);
    // The guess is exact for a block in ravel order. It uses the offset before the origin is taken
    // off it.
    store_selected(array, s, origin, s.offset + s.count - 1, value);
}

void idx_store_places(slot& array, const even_places& places, slot& value) {
    iass_check_conform(places.rank, places.shape, value);
    temp_entry picked;
    selection s = selection_of(places, picked);
    if (s.count == 0) return;
    // Asked only now, as an empty selection has no last place. The steps were worked out earlier,
    // so the highest place is compared with the present size; a slot without an array counts as
    // one item.
    const word last = places.last();
    if (last >= (array->is_array() ? array->item_count() : 1)) err_signal(err::index); // it may have changed meanwhile
    if (s.count == 1) return iass_store_one(array, s.offset, value);
    store_selected(array, s, 0, last, value);
}

void idx_select_cells(word origin) {
    index_lists lists;
    lists.add().take(reg.right);
    // The remaining axes get empty entries and are taken whole, so reg.right picks major cells:
    // with a matrix on the left, it picks rows.
    for (unsigned i = 1; i < reg.left->rank(); ++i) lists.add();
    idx_select(lists, origin);
}

} // namespace zalvor
