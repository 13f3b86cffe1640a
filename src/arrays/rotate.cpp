/*
 * Turns the array in reg.right round along one axis, or moves its cells cyclically, and leaves the
 * answer in reg.result. An axis_view reduces the shape to three numbers, so the loops below need
 * no rank. Both functions first offer the work to selassi_select_evenly as a change of places, and
 * rearrange items only if that declines. Then the cheapest way that fits is taken: handing over
 * the argument, one map for many short rows, work within a private block, or a new block. A new
 * nested result counts its items once, by items_share, after all of them have been written.
 */
#include "arrays/rotate.h"

#include "arrays/mixed.h"
#include "arrays/runs.h"
#include "arrays/select/selassi.h"
#include "codes/err.h"
#include "kernels/kern_table.h"
#include "memory/heap/stretches.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "scalar/axis.h"
#include "spaces/space.h"

#include <algorithm>
#include <bit>

namespace zalvor {

namespace {

// The array seen along one axis: `lead` rows of `length` cells of `trail` items.
struct axis_view {
    // For shape 2 3 4 and axis 1 these are 2, 3 and 4, and a row has 12 items.
    word lead, length, trail;

    axis_view(const pocket* p, unsigned axis)
        : lead(pock_shape_count(axis, p->shape())), length(p->shape()[axis]),
          trail(pock_shape_count(p->rank() - axis - 1, p->shape() + axis + 1)) {}
    word row() const { return length * trail; }
    // The array is then its own answer. Past this test length is at least 2, so divisions by it
    // and steps back from a row's end are sound.
    bool trivial() const { return length < 2 || lead == 0 || trail == 0; }
};

pocket* new_result_like_right() {
    pocket* const p = pock_new_like(reg.result, reg.right->element(), reg.right);
    // The items are those of the argument in another order, so this flag is carried over too.
    p->type |= reg.right->type & type_flag::squeezed;
    return p;
}

// Short rows, if there are many: cell i of each comes from its cell source_of(i).
template <class Source> bool rearrange_short_rows(const axis_view& v, Source source_of) {
    // This comes before the map is built: row_map::add doesn't check its bounds, and only rows
    // that are short enough get past here.
    if (!items_map_pays(reg.right.get(), v.lead, v.row(), v.row())) return false;
    row_map map;
    // Cells move whole. Three cells of two items, reversed, give the map 4 5 2 3 0 1.
    for (word i = 0; i < v.length; ++i) map.add(source_of(i) * v.trail, v.trail);
    pocket* const made = new_result_like_right();
    items_map_rows(made, reg.right.get(), v.lead, v.row(), map);
    items_share(made);
    return true;
}

// Only booleans can fail this: a cell of 3 bits does, one of 8 doesn't. If cells fill whole bytes,
// rows start at whole bytes as well.
bool whole_bytes(const pocket* p, const axis_view& v) {
    return ((v.trail << info_of(p->element()).log2_bits) & 7) == 0;
}

// Needs two separate blocks. Single bits and cells of 1, 2, 4, 8 or 16 bytes have kernels; other
// cells are copied one by one.
void reverse_rows(pocket* to, pocket* from, const axis_view& v) {
    const unsigned log2_bits = info_of(from->element()).log2_bits;
    const word cell_bytes = v.trail << log2_bits >> 3, row_bytes = v.length * cell_bytes;
    const std::uint8_t* const source = from->data();
    std::uint8_t* const target = to->data();
    // Here cell_bytes is 0 and isn't used. The kernel gets a position in bits, as a row may begin
    // within a byte.
    if (log2_bits == 0 && v.trail == 1) {
        for (word row = 0; row < v.lead; ++row)
            kernels::kern_table.reverse_bits(target, source, row * v.length, v.length);
    } else if (whole_bytes(from, v) && std::has_single_bit(cell_bytes) && cell_bytes <= 16) {
        // The table is indexed by the logarithm of the width: 0 for one byte, 3 for eight.
        const auto reverse = kernels::kern_table.reverse[std::countr_zero(cell_bytes)];
        constexpr word few = 1024; // no time for a look at interrupts
        for (word row = 0; row < v.lead; ++row) {
            std::uint8_t* const to_row = target + row * row_bytes;
            const std::uint8_t* const from_row = source + row * row_bytes;
            if (v.length <= few)
                reverse(to_row, from_row, v.length);
            else
                ws_in_stretches(v.length, [&](word start, word end) {
                    // Cells start to end of the target mirror cells length-end to length-start of
                    // the source. With 5000 cells, the stretch from 0 to 2000 is read from cell
                    // 3000 on.
                    reverse(to_row + start * cell_bytes, from_row + (v.length - end) * cell_bytes, end - start);
                });
        }
    } else {
        // Starts at the last cell of each row and steps back by one cell, while the target is
        // filled forwards.
        for (word row = 0; row < v.lead; ++row)
            items_copy_rows({to, row * v.row()}, v.trail, {from, (row + 1) * v.row() - v.trail}, -v.trail, v.trail,
                            v.length);
    }
}

// The two ends of each row change places, a piece at a time.
void reverse_in_place(pocket* p, const axis_view& v) {
    // Cells are powers of two up to 16 bytes, so a whole number of them fills a buffer.
    std::uint8_t front[2048], back[2048];
    const word cell = v.trail << info_of(p->element()).log2_bits >> 3;
    const auto reverse = kernels::kern_table.reverse[std::countr_zero(cell)];
    for (word row = 0; row < v.lead; ++row) {
        std::uint8_t *low = p->data() + row * v.length * cell, *high = low + v.length * cell;
        while (low != high) {
            // Interrupts are looked at only between exchanges, when the block holds each of its
            // items exactly once. Between the two copies below, some items would be there twice
            // and others not at all.
            ws_work_on();
            // With 5 cells left, 2 from each end change places. The middle one then makes a piece
            // of its own and is copied onto itself.
            const word left = word(high - low) / cell, half = std::max<word>(left / 2, 1);
            const word n = std::min<word>(half, sizeof front / cell), bytes = n * cell;
            reverse(front, low, n);
            reverse(back, high - bytes, n);
            std::memcpy(low, back, bytes);
            std::memcpy(high - bytes, front, bytes);
            low += bytes;
            // For a last single cell only low moves, so that it meets high and the loop ends.
            // Moving both would let them pass each other.
            if (left > 1) high -= bytes;
        }
    }
}

// The block is overwritten, so it must be private. Single bits fail the test for whole bytes, and
// a cell of 24 bytes has no kernel in the table.
bool reversible_in_place(const pocket* p, const axis_view& v) {
    const word cell_bytes = v.trail << info_of(p->element()).log2_bits >> 3;
    return pock_is_private(p) && whole_bytes(p, v) && std::has_single_bit(cell_bytes) && cell_bytes <= 16;
}

} // namespace

// The right argument must be an array with more than `axis` axes, since the view reads its shape
// at once.
void prim_reverse_axis(unsigned axis) {
    const axis_view v(reg.right.get(), axis);
    if (v.trivial()) return reg.result.take(reg.right);
    constexpr word longest_by_map = 12; // beyond it, a row of booleans is mirrored faster by itself
    if ((v.length <= longest_by_map || reg.right->element() != element_type::boolean) &&
        rearrange_short_rows(v, [&](word i) { return v.length - 1 - i; }))
        return;
    if (reversible_in_place(reg.right.get(), v)) {
        // The view holds numbers and no addresses, so it stays good when the array changes
        // registers.
        reg.result.take(reg.right);
        reverse_in_place(reg.result.get(), v);
    } else {
        pocket* const made = new_result_like_right();
        // It lives until after items_share, because reverse_rows may look at interrupts in long
        // rows.
        const items_uncounted uncounted(made);
        reverse_rows(made, reg.right.get(), v);
        items_share(made);
    }
}

namespace {

unsigned argument_rank() { return reg.right->is_array() ? reg.right->rank() : 0; }
void require_array_or_space() {
    if (!reg.right->is_array() && !ns_is_reference(reg.right.value)) err_signal(err::domain);
}

// The lambda for even places changes only their description and moves no items. The general way
// below runs if that attempt is declined.
action reverse(bool last) {
    const auto reverse_places = [=](even_places& places) {
        const unsigned axis = prim_axis_single(places.rank, last);
        if (places.rank != 0) places.reverse(axis);
        return true;
    };
    if (selassi_select_evenly(reverse_places)) return action::act_none;
    selassi_select([=] {
        require_array_or_space();
        const unsigned rank = argument_rank(), axis = prim_axis_single(rank, last);
        // A scalar or a reference has no axis to view, and is its own reverse.
        if (rank == 0) return reg.result.take(reg.right);
        prim_reverse_axis(axis);
    });
    return action::act_none;
}

// How many items a rotation brings from the end to the front: 4 for 1⌽⍳5.
word shift_of(std::int64_t amount, word length) {
    // Negating as an unsigned word also works for the least integer, whose signed negation would
    // overflow. For length 5, an amount of 7 leaves 2 and gives 3, while ¯7 gives 2. The result is
    // always below length, which must not be 0.
    const word size = amount < 0 ? 0 - word(amount) : word(amount), rest = size < length ? size : size % length;
    return amount < 0 || rest == 0 ? rest : length - rest;
}

// Within the argument's own block: the shorter part of each row waits in a buffer while the other one moves.
bool rotate_in_place(pocket* p, const axis_view& v, word shift) {
    if (!pock_is_private(p) || !whole_bytes(p, v)) return false;
    std::uint8_t buffer[4096];
    const word cell = v.trail << info_of(p->element()).log2_bits >> 3;
    // `first` counts the bytes that come to the front from the row's end, `second` the others.
    const word row = v.length * cell, first = shift * cell, second = row - first;
    // Nothing has been changed yet, so the caller can still turn to a new block.
    if (std::min(first, second) > sizeof buffer) return false;
    std::uint8_t* at = p->data();
    for (word i = 0; i < v.lead; ++i, at += row) {
        // For abcde and shift 2, de waits while abc moves up, which gives deabc. For shift 4, a
        // waits while bcde moves down, which gives bcdea. The waiting part has to be saved first,
        // and the moving one may overlap its target.
        if (first <= second) {
            std::memcpy(buffer, at + second, first);
            std::memmove(at + first, at, second);
            std::memcpy(at, buffer, first);
        } else {
            std::memcpy(buffer, at, second);
            std::memmove(at, at + second, first);
            std::memcpy(at + first, buffer, second);
        }
    }
    return true;
}

// Unlike reversals, rotations look for no interrupt meanwhile: so their results need no items_uncounted.
void rotate_row(pocket* made, const axis_view& v, word row, word shift) {
    // The last `moved` items of the row go to its front, and the `kept` ones follow.
    const word start = row * v.row(), moved = shift * v.trail, kept = v.row() - moved;
    if (whole_bytes(made, v)) {
        const auto bytes = [log2_bits = info_of(made->element()).log2_bits](word items) {
            return items << log2_bits >> 3;
        };
        std::uint8_t* const to = made->data() + bytes(start);
        const std::uint8_t* const from = reg.right->data() + bytes(start);
        copy_bytes(to, from + bytes(kept), bytes(moved));
        return copy_bytes(to + bytes(moved), from, bytes(kept));
    }
    // items_copy advances `to`, so the second copy goes on where the first one ended.
    item_place to(made, start), end(reg.right.get(), start + kept), begin(reg.right.get(), start);
    items_copy(to, end, moved);
    items_copy(to, begin, kept);
}

void rotate_all(const axis_view& v, std::int64_t amount) {
    const word shift = shift_of(amount, v.length);
    // The source of a cell lies `shift` places before it, cyclically: with length 5 and shift 4,
    // cell 0 comes from cell 1.
    if (shift != 0 && rearrange_short_rows(v, [&](word i) { return (i + v.length - shift) % v.length; })) return;
    // After a rotation in place the argument's block is the result, just as when nothing moves.
    if (shift == 0 || rotate_in_place(reg.right.get(), v, shift)) return reg.result.take(reg.right);
    pocket* const made = new_result_like_right();
    for (word row = 0; row < v.lead; ++row) rotate_row(made, v, row, shift);
    items_share(made);
}

// Each vector along the axis has its own amount.
void rotate_each(const axis_view& v, const std::vector<std::int64_t>& amounts) {
    std::vector<word> shifts(amounts.size());
    std::transform(amounts.begin(), amounts.end(), shifts.begin(),
                   [&](std::int64_t amount) { return shift_of(amount, v.length); });
    // The argument's address is fetched after the new array is made, and nothing is allocated
    // while it is in use.
    pocket *const made = new_result_like_right(), *const from = reg.right.get();
    constexpr word worth_copying = 12;
    // With one item per cell a row is one vector with one amount, so two copies do it. Shorter
    // rows go item by item.
    if (v.trail == 1 && v.length >= worth_copying) {
        for (word row = 0; row < v.lead; ++row) rotate_row(made, v, row, shifts[row]);
        return items_share(made);
    }
    const auto move = [&](auto copy) {
        for (word row = 0; row < v.lead; ++row)
            for (word i = 0; i < v.length; ++i)
                for (word j = 0; j < v.trail; ++j) {
                    // The amounts lie in the order of the array without its axis: one for each row
                    // and each item of a cell.
                    const word shift = shifts[row * v.trail + j];
                    // For length 5 and shift 2, places 0 and 1 come from 3 and 4, and place 2 from
                    // 0. This spares a division for each item.
                    const word source = i < shift ? i + v.length - shift : i - shift;
                    copy((row * v.length + i) * v.trail + j, (row * v.length + source) * v.trail + j);
                }
    };
    const unsigned log2_bits = info_of(from->element()).log2_bits;
    // Items move as plain units of their width, whatever their type; booleans go bit by bit below.
    const bool typed = log2_bits != 0 && with_unit(word(1) << log2_bits >> 3, [&](auto unit) {
                           using U = decltype(unit);
                           move([to = made->data<U>(), items = from->data<U>()](word t, word s) { to[t] = items[s]; });
                       });
    if (!typed) move([&](word t, word s) { set_bit_at(made->data(), t, bit_at(from->data(), s)); });
    items_share(made);
}

void rotate_right_argument(bool last, std::vector<std::int64_t> amounts, unsigned rank_of_amounts,
                           const word* shape_of_amounts) {
    require_array_or_space();
    // One amount serves for the whole array, whatever the rank of the left argument.
    const bool single = amounts.size() == 1;
    if (!reg.right->is_array() && !single) err_signal(err::rank);
    const unsigned rank = argument_rank(), axis = prim_axis_single(rank, last);
    if (!single) {
        if (rank_of_amounts + 1 != rank) err_signal(err::rank);
        // The left shape must be the right one without the axis: for 2 3 4 and axis 1, it is 2 4,
        // compared with axes 0 and 2. rotate_each relies on this when it indexes the amounts.
        for (unsigned i = 0; i < rank_of_amounts; ++i)
            if (shape_of_amounts[i] != reg.right->shape()[i + (i >= axis)]) err_signal(err::length);
    }
    if (rank == 0) return reg.result.take(reg.right);
    const axis_view v(reg.right.get(), axis);
    // This also keeps an axis of length 0 away from the division in shift_of.
    if (v.trivial())
        reg.result.take(reg.right);
    else if (single)
        rotate_all(v, amounts[0]);
    else
        rotate_each(v, amounts);
}

action rotate(bool last) {
    // Amounts and shape are copied out, so neither of the lambdas below reads reg.left.
    std::vector<std::int64_t> amounts = pock_ints(reg.left);
    word shape[max_rank];
    const unsigned rank = reg.left->rank();
    std::copy_n(reg.left->shape(), rank, shape);
    const auto rotate_places = [&](even_places& places) {
        // Several amounts are declined here, and the general way takes them.
        if (amounts.size() != 1) return false;
        const unsigned axis = prim_axis_single(places.rank, last);
        const word length = places.rank == 0 ? 1 : places.shape[axis];
        // Here the amount is wanted as a count from the front: for length 5, amount 1 has shift 4
        // and gives 1, and ¯1 gives 4. The remainder turns 5 into 0 when the shift is 0.
        if (length > 1) places.rotate(axis, (length - shift_of(amounts[0], length)) % length);
        return true;
    };
    if (selassi_select_evenly(rotate_places)) return action::act_none;
    // The amounts are given away only now, as rotate_places still had to read them.
    selassi_select([&] { rotate_right_argument(last, std::move(amounts), rank, shape); });
    return action::act_none;
}

} // namespace

action prim_reverse_last() { return reverse(true); }
action prim_reverse_first() { return reverse(false); }
action prim_rotate_last() { return rotate(true); }
action prim_rotate_first() { return rotate(false); }

} // namespace zalvor
