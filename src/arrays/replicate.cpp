#include "arrays/replicate.h"

#include "arrays/mixed.h"
#include "arrays/runs.h"
#include "arrays/select/selassi.h"
#include "codes/err.h"
#include "kernels/kern_table.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "scalar/axis.h"

#include <algorithm>
#include <bit>

namespace zalvor {

namespace {

using enum element_type;

// Calls body(amounts) with the left argument's items as something indexed. Nothing may allocate meanwhile.
template <class Body> void with_amounts(const std::vector<std::int64_t>& others, Body&& body) {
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
};

tally count_amounts(const std::vector<std::int64_t>& others, word count) {
    tally t;
    if (reg.left->element() == boolean) {
        t.total = t.positive = word(kernels::kern_table.count_ones(reg.left->data(), 0, count));
        return t;
    }
    with_amounts(others, [&](auto amount) {
        for (word i = 0; i < count; ++i) {
            const std::int64_t a = amount(i);
            t.positive += a > 0;
            t.negative += a < 0;
            if (__builtin_add_overflow(t.total, a < 0 ? 0 - word(a) : word(a), &t.total)) err_signal(err::limit);
        }
    });
    return t;
}

void read_left(std::vector<std::int64_t>& others) {
    if (!reg.left->is_array()) err_signal(err::domain, msg::invalid_left_argument);
    if (reg.left->is_plain()) pock_squeeze(reg.left.get());
    switch (reg.left->element()) {
    case boolean:
    case int8:
    case int16:
    case int32: break;
    default: others = pock_ints(reg.left);
    }
}

// Writes the result row by row. A cell is what lies below the axis at one place along it.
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
            if (row_length != 1 && (a > 0 || !expand)) ++source;
        }
    }
}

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

// The cells whose bit in the left argument is 1.
void compress_rows(pocket* to, pocket* from, word rows, word length, word below, word kept) {
    const std::uint8_t* const mask = reg.left->data();
    const unsigned log2_bits = info_of(from->element()).log2_bits;
    const word cell_bits = below << log2_bits, cell_bytes = cell_bits >> 3;
    if (cell_bits == 1) {
        for (word row = 0; row < rows; ++row)
            kernels::kern_table.compress_bits(to->data(), row * kept, from->data(), row * length, mask, length);
    } else if ((cell_bits & 7) == 0 && std::has_single_bit(cell_bytes) && cell_bytes <= 16) {
        const auto compress = kernels::kern_table.compress[std::countr_zero(cell_bytes)];
        for (word row = 0; row < rows; ++row)
            compress(to->data() + row * kept * cell_bytes, from->data() + row * length * cell_bytes, mask, length,
                     kept);
    } else {
        item_place target(to);
        for (word row = 0; row < rows; ++row)
            for (word i = 0; i < length; ++i)
                if (bit_at(mask, i)) {
                    item_place cell(from, (row * length + i) * below);
                    items_copy(target, cell, below);
                }
    }
}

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
    tally t = count_amounts(others, amounts);
    const bool single = amounts == 1;
    if (length != 1 && single && !expand) {
        amounts = length;
        t = {pock_mul_count(t.total, length), t.positive * length, t.negative * length};
    } else if (length != 1 && length != (expand ? t.positive : amounts)) {
        err_signal(err::length);
    }

    word shape[max_rank] = {};
    std::copy_n(reg.right->shape(), rank, shape);
    const unsigned result_rank = std::max(rank, 1u);
    if (t.positive == amounts && t.total == amounts && (single || length > 1)) { // each item once
        shape[0] = rank == 0 ? 1 : shape[0];
        return prim_reshape_keep_items(result_rank, shape);
    }
    const word zeros = amounts - t.positive - t.negative;
    const bool with_fills = t.negative != 0 || (expand && zeros != 0);
    if (__builtin_add_overflow(t.total, expand ? zeros : 0, &shape[axis])) err_signal(err::limit);
    const word count = pock_shape_count(result_rank, shape);
    if (count == 0 || length == 0 || (length * above == 1 && !with_fills)) return prim_reshape_to(result_rank, shape);

    temp_entry fill;
    if (with_fills) {
        fill.set(prim_fill_item(reg.right));
        if (fill->is_nested()) fill.set(pock_share(fill->items()[0]));
    }
    const element_type type = reg.right->element();
    pocket* const made = pock_new_shaped(reg.result, type, result_rank, shape);
    pocket* const from = reg.right.get();
    if (reg.left->element() == boolean && !expand && amounts == length && !single) {
        compress_rows(made, from, above, length, below, t.positive);
        items_share(made);
        return pock_simplify(reg.result);
    }
    const word cell_bits = below << info_of(type).log2_bits;
    const auto write = [&](auto cells) {
        if (single && amounts != 1) {
            std::int64_t amount = 0;
            with_amounts(others, [&](auto first) { amount = first(0); });
            write_rows([=](word) { return amount; }, amounts, above, length, expand, cells);
        } else {
            with_amounts(others, [&](auto amount) { write_rows(amount, amounts, above, length, expand, cells); });
        }
    };
    const bool typed = (cell_bits & 7) == 0 && with_unit(cell_bits >> 3, [&](auto unit) {
                           using U = decltype(unit);
                           U filling{};
                           if (with_fills) {
                               std::uint8_t one[sizeof(U) + 8];
                               item_place at(made);
                               at.data = one;
                               items_fill(at, type, below, fill.value);
                               std::memcpy(&filling, one, sizeof filling);
                           }
                           write(unit_cells<U>{made->data<U>(), from->data<U>(), filling});
                       });
    if (!typed) write(run_cells{made, from, below, fill.value});
    items_share(made);
    pock_simplify(reg.result);
}

namespace {

action replicate(bool last, bool expand) {
    selassi_select([=] {
        const unsigned rank = reg.right->is_array() ? reg.right->rank() : 0;
        prim_replicate_expand(prim_axis_single(rank, last), expand);
    });
    return action::act_none;
}

} // namespace

action prim_replicate_last() { return replicate(true, false); }
action prim_replicate_first() { return replicate(false, false); }
action prim_expand_last() { return replicate(true, true); }
action prim_expand_first() { return replicate(false, true); }

} // namespace zalvor
