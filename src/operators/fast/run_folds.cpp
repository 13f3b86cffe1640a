/*
 * Reduces many short runs of numbers in one go: the vectors inside a nested array, or the pieces
 * of one vector that a boolean mask marks off. Both entry points test the arguments first and
 * answer false before the result register is touched. Then they fill a float64 result, mostly
 * through fold_run, and end in finish_result. The folds rely on can_fold having rejected the pairs
 * of function and type that they don't handle, so these must change together.
 */
#include "operators/fast/run_folds.h"

#include "kernels/kern_table.h"
#include "memory/heap/long_work.h"
#include "memory/values/items.h"
#include "memory/values/number_types.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "operators/operands/whole_arrays.h"
#include "operators/reduce/bits.h"
#include "operators/reduce/fold.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace zalvor {

namespace {

using enum element_type;
using kernels::kern_table;

// Sums take real numbers of any type, and with at most one item the function is never applied.
// Longer vectors of bits need minus or a function with a truth table; other numbers need ⌈ or ⌊.
bool can_fold(unsigned function, const pocket* items) {
    if (!op_has_real_items(items) || items->rank() != 1) return false;
    if (function == token::plus || items->shape()[0] <= 1) return true;
    if (items->element() == boolean) return function == token::minus || scal_truth_table(function) != 0;
    return function == token::ceiling || function == token::floor;
}

double fold_bits(unsigned function, const std::uint8_t* bits, word first, word count) {
    if (function == token::plus) return double(kern_table.count_ones(bits, first, count));
    // Must come before the truth table is used: can_fold lets a function without one through if
    // the vector has a single item.
    if (count == 1) return bit_at(bits, first);
    if (function != token::minus) return bit_fold(scal_truth_table(function)).reduce(bits, first, count);
    std::int64_t alternating_sum = 0;
    // Goes from the right, as APL reduces: 1 0 1 1 is 1-(0-(1-1)), which gives 1. The index is
    // compared before it is decremented, so a run that begins at 0 ends too.
    for (word i = first + count; i-- != first;) alternating_sum = bit_at(bits, i) - alternating_sum;
    return double(alternating_sum);
}

template <class T> double fold_numbers(unsigned function, const pocket* array, word first, word count) {
    const T* const items = array->data<T>() + first;
    const unsigned row = kernel_row(array->element());
    if (count == 1) return *items;
    // The 1.0 makes the running product a float, so whole numbers don't overflow their own type.
    if (function == token::times) return std::accumulate(items, items + count, 1.0, std::multiplies<double>());
    if (function == token::plus) {
        if constexpr (std::is_integral_v<T>) return double(kern_table.sum[row](items, count));
        return std::accumulate(items, items + count, 0.0);
    }
    // Only ⌈ and ⌊ get this far with several items. ⌊ selects entry 1 of the table, ⌈ entry 0.
    T extreme;
    kern_table.extreme[function == token::floor][row](&extreme, items, count);
    return extreme;
}

double fold_run(unsigned function, const pocket* array, word first, word count) { // of at least one item
    switch (array->element()) {
    case boolean: return fold_bits(function, array->data(), first, count);
    case int8: return fold_numbers<std::int8_t>(function, array, first, count);
    case int16: return fold_numbers<std::int16_t>(function, array, first, count);
    case int32: return fold_numbers<std::int32_t>(function, array, first, count);
    default: return fold_numbers<double>(function, array, first, count);
    }
}

bool finish_result() {
    // A sum or product that overflowed is noticed only here, when the result register has already
    // been replaced.
    if (!std::ranges::all_of(pock_span<double>(reg.result.get()), [](double x) { return std::isfinite(x); }))
        err_signal(err::domain);
    pock_squeeze(reg.result.get());
    return true;
}

} // namespace

bool op_each_reduce_fast(unsigned function) {
    const auto items = [] { return pock_span<held>(reg.right.get()); };
    if (!reg.right->is_nested() || items().empty() || decimal_arithmetic()) return false;
    // One unsuitable item turns down the whole argument, so no work is left half done.
    if (!std::ranges::all_of(items(), [=](held item) { return can_fold(function, item.get()); })) return false;
    double identity = 0;
    // The identity is fetched once, and only if an empty vector needs it: +/¨(1 2 3)⍬(4 5) gives 6
    // 0 9.
    if (std::ranges::any_of(items(), [](held item) { return item->shape()[0] == 0; })) {
        const temp_entry number{op_identity_item(held::immediate(function))};
        identity = pock_item_float(number.get(), 0, 0);
    }
    double* const out = pock_new_like(reg.result, float64, reg.right)->data<double>();
    std::ranges::transform(items(), out, [=](held item) {
        ws_work_on();
        return item->shape()[0] == 0 ? identity : fold_run(function, item.get(), 0, item->shape()[0]);
    });
    return finish_result();
}

bool op_partition_fast(unsigned function) {
    const auto is_vector = [](const slot& s) { return s->is_array() && s->rank() == 1; };
    if (!is_vector(reg.left) || !is_vector(reg.right) || reg.left->element() != boolean) return false;
    const word length = reg.left->shape()[0];
    // can_fold rejects × for longer vectors of anything but bits; asking it about + instead admits
    // every real vector.
    const bool multiplies = function == token::times && can_fold(token::plus, reg.right.get());
    // Tally looks only at the mask, so neither the type of the items nor decimal arithmetic
    // matters to it.
    if (function != token::tally && (decimal_arithmetic() || !(multiplies || can_fold(function, reg.right.get()))))
        return false;
    const word pieces = word(kern_table.count_ones(reg.left->data(), 0, length));
    if (length != reg.right->shape()[0] || pieces == 0) return false;

    double* const out = pock_new_shaped(reg.result, float64, 1, &pieces)->data<double>();
    const std::uint8_t* const starts = reg.left->data();
    for (word i = 0, first = pock_find_bit(starts, 0, length, true); i < pieces; ++i) {
        // Relies on the search answering its whole length when no further 1 is found. With starts
        // 0 1 0 0 1 0, +/ over 5 1 2 3 4 6 has pieces of 3 and 2 items and gives 6 10; the 5
        // stands before the first 1 and is dropped.
        const word count = 1 + pock_find_bit(starts, first + 1, length - first - 1, true);
        out[i] = function == token::tally ? double(count) : fold_run(function, reg.right.get(), first, count);
        first += count;
    }
    return finish_result();
}

} // namespace zalvor
