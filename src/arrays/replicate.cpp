/*
 * Repeats, drops or fills cells of reg.right along one axis, as the amounts in reg.left say. The
 * left argument is first brought into a compact form and its amounts are added up, which settles
 * length errors and the shape of the result. Cases that amount to a reshape leave early. The rest
 * are written by a row map, a kernel or a loop over cells, whichever suits the cell size and the
 * amounts. In a selective assignment, choosing whole cells with a Boolean vector can be done by
 * noting the places instead.
 */
#include "arrays/replicate.h"

#include "arrays/mixed.h"
#include "arrays/prototypes.h"
#include "arrays/runs.h"
#include "arrays/select/selassi.h"
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "kernels/kern_table.h"
#include "memory/heap/long_work.h"
#include "memory/values/movs.h"
#include "memory/values/number_types.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "scalar/axis.h"
#include "scalar/first_index.h"
#include "scalar/scalsource.h"

#include <algorithm>
#include <bit>

namespace zalvor {

namespace {

using enum element_type;
using kernels::kern_table;

// Calls body(amounts) with the left argument's items as something indexed. `others` has them if they are neither
// Boolean nor small integers (read_left). Nothing may allocate meanwhile.
template <class Body> void with_amounts(const std::vector<std::int64_t>& others, Body&& body) {
    // The type is looked up once out here, so body is built for each item type and its loop has no
    // switch in it.
    const pocket* const p = reg.left.get();
    switch (p->element()) {
    case boolean: return body([bits = p->data()](word i) { return std::int64_t(bit_at(bits, i)); });
    case int8: return body([x = p->data<std::int8_t>()](word i) { return std::int64_t(x[i]); });
    case int16: return body([x = p->data<std::int16_t>()](word i) { return std::int64_t(x[i]); });
    case int32: return body([x = p->data<std::int32_t>()](word i) { return std::int64_t(x[i]); });
    default: return body([x = others.data()](word i) { return x[i]; });
    }
}

struct tally {
    word total = 0, positive = 0, negative = 0; // the sum of the sizes, and how many are above and below 0
    // Replication does without the number of the positive ones.
};

bool has_kernel_amounts() { return reg.left->element() >= int8 && reg.left->element() <= int32; }

tally count_amounts(const std::vector<std::int64_t>& others, word count, bool expand) {
    tally t;
    if (reg.left->element() == boolean) {
        t.total = t.positive = word(kern_table.count_ones(reg.left->data(), 0, count));
        return t;
    }
    constexpr word many = 64;
    // This way leaves `positive` at 0. For replication that only makes the test for "each item
    // once" fail, and the general path gives the same result. Expansion needs the number and must
    // not come here.
    if (!expand && count >= many && has_kernel_amounts() && !scal_any_negative(reg.left.get())) {
        t.total = word(kern_table.sum[kernel_row(reg.left->element())](reg.left->data(), count));
        return t;
    }
    with_amounts(others, [&](auto amount) {
        for (word i = 0; i < count; ++i) {
            const std::int64_t a = amount(i);
            t.positive += a > 0;
            t.negative += a < 0;
            // Negating as an unsigned word gives the size of even the lowest integer without
            // overflow: ¯3 counts as 3. A sum that does not fit in a word is a LIMIT ERROR.
            if (__builtin_add_overflow(t.total, a < 0 ? 0 - word(a) : word(a), &t.total)) err_signal(err::limit);
        }
    });
    return t;
}

void read_left(std::vector<std::int64_t>& others) {
    if (!reg.left->is_array()) err_signal(err::domain, why::invalid_left_argument);
    // Squeezing comes before the type is looked at, so that ones and zeros stored as wider numbers
    // can still be used as a mask.
    if (reg.left->is_plain()) pock_squeeze(reg.left.get());
    switch (reg.left->element()) {
    case boolean:
    case int8:
    case int16:
    case int32: break;
    default: others = pock_ints(reg.left);
    }
}

// Writes the result row by row. A cell is what lies below the axis at one place along it. Where a row has only one
// cell, every amount takes that one.
template <class Cell, class Amounts>
void write_rows(Amounts amount, word amounts, word rows, word row_length, bool expand, Cell cell) {
    for (word row = 0; row < rows; ++row) {
        word source = row * row_length;
        for (word i = 0; i < amounts; ++i) {
            const std::int64_t a = amount(i);
            if (a > 0)
                cell.copies(source, word(a));
            else if (a < 0 || expand)
                cell.fills(a == 0 ? 1 : 0 - word(a));
            // Replication uses up one cell for each amount, whatever its sign: 2 ¯1 0 1 on A B C D
            // gives A A, a fill, and D. Expansion uses up a cell only for amounts above 0: 1 0 ¯2
            // 1 on A B gives A, three fills, and B.
            if (row_length != 1 && (a > 0 || !expand)) ++source;
        }
    }
}

// `to` moves on with each cell written, and write_rows has its own copy of this object, so a
// single call must write all the rows in order.
template <class Unit> struct unit_cells {
    Unit* to;
    const Unit* from;
    Unit fill;
    void copies(word source, word n) {
        const Unit value = from[source];
        for (; n != 0; --n) *to++ = value;
    }
    void fills(word n) {
        for (; n != 0; --n) *to++ = fill;
    }
};

// For cells of any size, counted in items. The source place is made anew for each copy, because
// the same cell may be read several times.
struct run_cells {
    item_place to;
    pocket* from;
    word size;
    held fill;
    void copies(word source, word n) {
        for (; n != 0; --n) {
            item_place cell(from, source * size);
            items_copy(to, cell, size);
        }
    }
    void fills(word n) { items_fill(to, from->element(), n * size, fill); }
};

// Only one row's worth is recorded. Offsets and sizes are in items from the start of a row, so the
// same map serves every row.
struct map_cells { // writes down what the others do
    row_map& map;
    word size;
    void copies(word source, word n) {
        for (; n != 0; --n) map.add(source * size, size);
    }
    void fills(word n) { map.add_fills(n * size); }
};

// The right argument as `rows` rows of `length` cells of `below` items, and the result with `made_length` cells in
// each.
struct replication {
    pocket *to, *from;
    word rows, length, below, made_length;
    held fill;

    word cell_bits() const { return below << info_of(from->element()).log2_bits; }
    word cell_bytes() const { return cell_bits() >> 3; }
    bool has_units() const { // a cell is copied as one number, of 1 to 16 bytes
        return cell_bits() >= 8 && std::has_single_bit(cell_bits()) && cell_bytes() <= sizeof(unit16);
    }
    unsigned unit() const { return unsigned(std::countr_zero(cell_bytes())); }
    std::uint8_t* source(word row) const { return from->data() + row * length * cell_bytes(); }
    std::uint8_t* target(word row) const { return to->data() + row * made_length * cell_bytes(); }

    // Only for cells of at most 16 bytes, as they are written into a single local unit. The place
    // is set up for the result's type and then pointed at that unit.
    unit16 fill_unit() const {
        unit16 cell{};
        item_place at(to);
        at.data = reinterpret_cast<std::uint8_t*>(&cell);
        items_fill(at, to->element(), below, fill);
        return cell;
    }

    // The cells whose bit in the mask is 1.
    void compress(const std::uint8_t* mask) const {
        // The mask starts afresh for each row. Rows of bits need not begin at a byte, so the bit
        // kernel gets offsets, while the others get addresses.
        for (word row = 0; row < rows; ++row)
            if (cell_bits() == 1)
                kern_table.compress_bits(to->data(), row * made_length, from->data(), row * length, mask, length);
            else if (has_units())
                kern_table.compress[unit()](target(row), source(row), mask, length, made_length);
            else
                compress_cells(mask, row);
    }
    // For cells that are neither bits nor units. Stretches of 1024 begin at whole bytes of the
    // mask, and the places found in them are relative to the stretch, so `start` is added again.
    void compress_cells(const std::uint8_t* mask, word row) const {
        constexpr word stretch = 1024;
        std::int16_t places[stretch];
        item_place out(to, row * made_length * below);
        for (word start = 0; start < length; start += stretch) {
            const word n = std::min(stretch, length - start), kept = word(kern_table.count_ones(mask, start, n));
            kern_table.where[0](places, stretch, mask + start / 8, n, 0);
            for (word i = 0; i < kept; ++i) {
                item_place cell(from, (row * length + start + word(places[i])) * below);
                items_copy(out, cell, below);
            }
        }
    }

    // These two are for bits and for cells that are units.
    void expand(const std::uint8_t* mask) const {
        const unit16 filling = fill_unit();
        for (word row = 0; row < rows; ++row)
            if (cell_bits() == 1)
                kern_table.expand_bits(to->data(), row * made_length, from->data(), row * length, mask, made_length);
            else
                kern_table.expand[unit()](target(row), source(row), mask, made_length, &filling);
    }
    // `made` counts the cells written so far over all the rows. Each kernel call returns how many
    // it made, and the next one writes behind them. counts(start, n) must give the amounts for n
    // cells from `start` on within a row.
    template <class Counts> void repeat(word row_count, word row_length, Counts counts) const {
        const word room = rows * made_length;
        for (word row = 0, made = 0; row < row_count; ++row)
            for (word start = 0; start < row_length; start += scal_source::stretch) {
                const word n = std::min(scal_source::stretch, row_length - start), at = row * row_length + start;
                ws_work_on();
                if (cell_bits() == 1)
                    made += kern_table.repeat_bits(to->data(), made, from->data(), at, counts(start, n), n);
                else
                    made += kern_table.repeat[unit()](to->data() + made * cell_bytes(), room - made,
                                                      from->data() + at * cell_bytes(), counts(start, n), n);
            }
    }

    // With the same amount everywhere the borders between rows don't matter, so the whole argument
    // is treated as one row. One buffer of equal counts, no longer than a stretch, then serves
    // every call.
    void repeat_all(std::int32_t times) const {
        if (cell_bits() == 1) return kern_table.repeat_each_bit(to->data(), from->data(), rows * length, word(times));
        std::int32_t same[scal_source::stretch];
        std::fill_n(same, std::min(scal_source::stretch, rows * length), times);
        repeat(1, rows * length, [&](word, word) { return same; });
    }
    // Each cell is taken as a row of `below` items here. The map names that one row `times` times,
    // and is then applied to all the cells.
    void repeat_cells(word times) const {
        const word cells = rows * length;
        if (items_map_pays(from, cells, below, times * below)) {
            row_map map;
            for (word i = 0; i < times; ++i) map.add(0, below);
            return items_map_rows(to, from, cells, below, map);
        }
        constexpr word band = 64;
        // With many copies, each cell is finished before the next. A source step of 0 makes the
        // copy read the same cell again and again.
        if (times >= band) {
            for (word i = 0; i < cells; ++i)
                items_copy_rows({to, i * times * below}, below, {from, i * below}, 0, below, times);
            return;
        }
        // With few copies the loops are turned round: one pass writes copy i of up to 64 cells,
        // leaving gaps of `times` cells between them. With 3 copies, pass 1 writes result cells 1,
        // 4, 7 and so on.
        for (word first = 0; first < cells; first += band)
            for (word i = 0; i < times; ++i)
                items_copy_rows({to, (first * times + i) * below}, times * below, {from, first * below}, below, below,
                                std::min(band, cells - first));
    }
    // The kernels take 32-bit counts, so narrower amounts are widened stretch by stretch into one
    // buffer, which is overwritten for the next stretch. This needs a left argument that
    // has_kernel_amounts accepts.
    void repeat_by_left() const {
        std::int32_t counts[scal_source::stretch];
        repeat(rows, length, [&](word start, word n) {
            cursor_acc wide(int32, counts), given(reg.left->element(), reg.left->data(), start);
            pock_convert_run(wide, given, n);
            return counts;
        });
    }

    // False where no kernel does it.
    bool by_kernel(bool expands, bool with_fills) const {
        // A single bit is not a mask, because it stands for the whole axis. A mask is also of no
        // use with an axis of length 1, where every amount takes the same cell.
        const bool single = reg.left->item_count() == 1, mask = reg.left->element() == boolean && !single;
        if (mask && !expands && length != 1) {
            compress(reg.left->data());
            return true;
        }
        if (single && !expands && !with_fills && cell_bits() != 1 && !has_units()) {
            repeat_cells(made_length / length);
            return true;
        }
        if (cell_bits() != 1 && !has_units()) return false;
        if (mask && expands && length != 1) {
            expand(reg.left->data());
            return true;
        }
        // Fills, expansion by numbers and several amounts for one cell are left to the loop over
        // cells. What remains has amounts that fit in 32 bits, which repeat_all relies on.
        if (expands || with_fills || !has_kernel_amounts() || (length == 1 && !single)) return false;
        if (single)
            repeat_all(std::int32_t(made_length / length));
        else
            repeat_by_left();
        return true;
    }

    template <class Write> void by_cells(Write write) const {
        // A cell whose size matches a unit type is written as one number. The value handed in only
        // carries the type and is overwritten with the real fill. Otherwise nothing has been
        // written yet, and the cells are copied item by item.
        const bool typed = cell_bits() % 8 == 0 && with_unit(cell_bytes(), [&]<class Unit>(Unit filling) {
                               const unit16 wide = fill_unit();
                               std::memcpy(&filling, &wide, sizeof filling);
                               write(rows, unit_cells<Unit>{to->data<Unit>(), from->data<Unit>(), filling});
                           });
        if (!typed) write(rows, run_cells{to, from, below, fill});
    }
};

} // namespace

void prim_replicate_expand(unsigned axis, bool expand) {
    std::vector<std::int64_t> others;
    read_left(others);
    prim_enclose_ref_in_slot(reg.right);
    if (reg.left->rank() > 1) err_signal(err::rank);

    const unsigned rank = reg.right->rank();
    const word length = rank == 0 ? 1 : reg.right->shape()[axis];
    const word above = pock_shape_count(axis, reg.right->shape());
    const word below = rank == 0 ? 1 : pock_shape_count(rank - axis - 1, reg.right->shape() + axis + 1);
    word amounts = reg.left->item_count();
    tally t = count_amounts(others, amounts, expand);
    const bool single = amounts == 1;
    // A single amount stands for every position, so the tally is multiplied: 5 on an axis of 3
    // gives a total of 15. Expansion doesn't stretch the amount like this; it needs as many
    // positive amounts as there are cells, unless the axis has length 1.
    if (length != 1 && single && !expand) {
        amounts = length;
        t = {pock_mul_count(t.total, length), t.positive * length, t.negative * length};
    } else if (length != 1 && length != (expand ? t.positive : amounts)) {
        err_signal(err::length, why::mismatched_left_and_right_argument_lengths);
    }

    word shape[max_rank] = {};
    std::copy_n(reg.right->shape(), rank, shape);
    const unsigned result_rank = std::max(rank, 1u);
    // If all amounts are above 0 and their sum equals their number, each of them is 1. Several
    // ones on an axis of length 1 are kept out, because they repeat its cell.
    if (t.positive == amounts && t.total == amounts && (single || length > 1)) { // each item once
        shape[0] = rank == 0 ? 1 : shape[0];
        return prim_reshape_keep_items(result_rank, shape);
    }
    // Each 0 adds one fill when expanding: 1 0 ¯2 1 has sizes that sum to 4 and one zero, so the
    // axis gets length 5.
    const word zeros = amounts - t.positive - t.negative;
    const bool with_fills = t.negative != 0 || (expand && zeros != 0);
    if (__builtin_add_overflow(t.total, expand ? zeros : 0, &shape[axis])) err_signal(err::limit);
    const word count = pock_shape_count(result_rank, shape);
    // Here reshaping is enough: it repeats a single cell, and makes fills where there is none.
    if (count == 0 || length == 0 || (length * above == 1 && !with_fills)) return prim_reshape_to(result_rank, shape);

    temp_entry fill;
    // Making a fill can run a constructor or signal NONCE ERROR, so it is done only when some
    // place needs one, and before the result is made.
    if (with_fills) {
        fill.set(prim_fill_item(reg.right));
        if (fill->is_nested()) fill.set(pock_share(fill->items()[0]));
    }
    const element_type type = reg.right->element();
    pocket* const made = pock_new_shaped(reg.result, type, result_rank, shape);
    const replication job{made, reg.right.get(), above, length, below, shape[axis], fill.value};
    const auto write = [&](word rows, auto cells) {
        with_amounts(others, [&](auto amount) {
            // A single amount has been stretched to the length of the axis, but the left argument
            // still has just item 0 to read.
            write_rows([=](word i) { return amount(single ? 0 : i); }, amounts, rows, length, expand, cells);
        });
    };
    {
        // Covers the copying up to items_share, and ends with the block, before the result is
        // simplified.
        const items_uncounted uncounted(made);
        if (items_map_pays(made, above, length * below, shape[axis] * below)) {
            row_map map;
            // One row is enough, since items_map_rows repeats the plan for each of the `above`
            // rows.
            write(1, map_cells{map, below});
            items_map_rows(made, job.from, above, length * below, map, fill.value);
        } else if (!job.by_kernel(expand, with_fills)) {
            job.by_cells(write);
        }
        items_share(made);
    }
    pock_simplify(reg.result);
}

namespace {

// Whole cells of an array that bits choose. In a vector, a list of the items is as good.
bool pick_places(even_places& places, unsigned axis) {
    // False sends the caller on to the general way, which also signals the error when the lengths
    // don't match.
    if (places.rank < 2 || !reg.left->is_array() || !reg.left->is_plain()) return false;
    pock_squeeze(reg.left.get());
    const word length = places.shape[axis];
    if (reg.left->element() != boolean || reg.left->rank() != 1 || reg.left->shape()[0] != length || length < 2)
        return false;
    // The places of the ones, in rising order: 1 0 1 gives 0 and 2.
    std::vector<std::int64_t> chosen;
    for (word i = 0; i < length; ++i)
        if (bit_at(reg.left->data(), i)) chosen.push_back(std::int64_t(i));
    places.pick(axis, std::move(chosen));
    return true;
}

action replicate(bool last, bool expand) {
    // In a selective assignment the right argument may be a proxy, and the shape must then be
    // asked of selassi_shape. The axis is worked out from it before anything is selected.
    const array_shape shape = selassi_is_proxy(reg.right) ? selassi_shape(reg.right) : array_shape(reg.right.value);
    const unsigned axis = prim_axis_single(shape.rank, last);
    // Only replication can simply pick cells. If that isn't possible, the general function runs
    // through selassi_select.
    if (!expand && selassi_select_evenly([=](even_places& places) { return pick_places(places, axis); }))
        return action::act_none;
    selassi_select([=] { prim_replicate_expand(axis, expand); });
    return action::act_none;
}

} // namespace

action prim_replicate_last() { return replicate(true, false); }
action prim_replicate_first() { return replicate(false, false); }
action prim_expand_last() { return replicate(true, true); }
action prim_expand_first() { return replicate(false, true); }

} // namespace zalvor
