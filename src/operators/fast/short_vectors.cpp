#include "operators/fast/short_vectors.h"

#include "core/parse.h"
#include "kernels/kern_table.h"
#include "memory/values/number_types.h"
#include "memory/values/pockutil.h"
#include "memory/values/short_vector.h"
#include "numeric/fphelp.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cstring>
#include <optional>

namespace zalvor {

namespace {

using enum element_type;
using namespace kernels;

// Relies on the order of element_type, in which int8 to int32 lie together; booleans and floats
// are excluded.
bool is_whole_vector(held v) { return short_vector::is(v.get()) && v->element() >= int8 && v->element() <= int32; }

constexpr word most_items = 1 << 14; // of a table; for larger ones the preparation is nothing

// Each item of the left vector meets the whole right one.
held table(single_op operation, const held& left, const held& right) {
    // The result gets the wider of the two types and no more. If an item doesn't fit that, the
    // kernel answers false and the table is given up.
    const element_type type = std::max(left->element(), right->element());
    const unsigned bytes = info_of(left->element()).bytes,
                   row_bytes = info_of(type).bytes * unsigned(right->shape()[0]);
    const word rows = left->shape()[0], columns = right->shape()[0];
    if (rows * columns > most_items) return {};
    const arith_kernel kernel =
        kern_table.single_arith[operation][kernel_row(left->element())][kernel_row(right->element())][0];
    pocket* const made = pock_new(type, 2, rows * columns);
    made->shape()[0] = rows;
    made->shape()[1] = columns;
    // The data pointers are taken only now, since making the table may have moved the arguments.
    std::uint8_t* out = made->data();
    const std::uint8_t *one = left->data(), *const many = right->data();
    // Kernels are quicker with whole words. What they write behind a row is overwritten by the next ones.
    const word items_in_word = sizeof(word) / info_of(type).bytes, beyond = -columns % items_in_word;
    // With 5 columns of int16, 4 to a word, beyond is 3 and a row is computed as 8 items. In a
    // table of 3 rows the first two have at least 5 items after them to take the excess; the last
    // has none, so it is computed as exactly 5.
    for (word i = 1; i <= rows; ++i, one += bytes, out += row_bytes)
        if (!kernel(out, one, many, (rows - i) * columns < beyond ? columns : columns + beyond)) {
            ws_free(made);
            return {};
        }
    return made;
}

// The table of a comparison: truth values, whose rows needn't begin with a byte.
held table_of_bits(compare_op comparison, const held& left, const held& right) {
    constexpr word longest_row = 512;
    constexpr unsigned first_row_of_single_items = 5;
    // Kernels are chosen by width alone: int8 gives 0, int16 gives 1 and int32 gives 2. So
    // characters can share the kernels of numbers, as long as they are only tested for equality.
    const auto row_of = [](element_type type) { return info_of(type).log2_bits - info_of(int8).log2_bits; };
    const word rows = left->shape()[0], columns = right->shape()[0];
    if (rows * columns > most_items || columns > longest_row) return {};
    const compare_kernel kernel =
        kern_table.compare[comparison][first_row_of_single_items + row_of(left->element())][row_of(right->element())];
    pocket* const made = pock_new(boolean, 2, rows * columns);
    made->shape()[0] = rows;
    made->shape()[1] = columns;
    const word items_in_word = sizeof(word) / info_of(right->element()).bytes; // kernels are quicker with whole words
    // Large enough for the rounded count too: 512 is itself a multiple of the items in a word, so
    // rounding up never passes it.
    std::uint8_t row[longest_row / 8];
    const std::uint8_t* one = left->data();
    for (word i = 0; i < rows; ++i, one += info_of(left->element()).bytes) {
        kernel(row, one, right->data(), columns + -columns % items_in_word, 0);
        // Row i begins at bit i × columns, with 3 columns at bits 0, 3, 6 and so on. The kernel
        // therefore writes to a buffer first, and only the real columns are copied, without the
        // excess of the rounding.
        pock_copy_bits(made->data(), i * columns, row, 0, columns);
    }
    return made;
}

template <class T, class U> std::int64_t sum_of_products(const pocket* left, const pocket* right) {
    const T* const x = left->data<T>();
    const U* const y = right->data<U>();
    std::int64_t sum = 0;
    // A product of two int16 items is at most 2^30 in magnitude, so int32 holds it; only the sum
    // needs 64 bits.
    for (word i = 0, n = left->shape()[0]; i < n; ++i) sum += std::int32_t(x[i]) * std::int32_t(y[i]);
    return sum;
}
held sum_of_products(const held& left, const held& right) {
    // int32 items are left out because their products could exceed the 32-bit multiplication.
    if (left->shape()[0] != right->shape()[0] || std::max(left->element(), right->element()) > int16) return {};
    std::int64_t sum;
    if (left->element() == int8)
        sum = right->element() == int8 ? sum_of_products<std::int8_t, std::int8_t>(left.get(), right.get())
                                       : sum_of_products<std::int8_t, std::int16_t>(left.get(), right.get());
    else
        sum = right->element() == int8 ? sum_of_products<std::int16_t, std::int8_t>(left.get(), right.get())
                                       : sum_of_products<std::int16_t, std::int16_t>(left.get(), right.get());
    // The sum is exact, but is given only if it fits int32. Two products of 32767 by 32767 make
    // 2147352578, which fits; three don't.
    return sum == std::int32_t(sum) ? pock_from_int(std::int32_t(sum)) : held{};
}

std::optional<compare_op> comparison_of(held function) {
    // Needs the tokens from less to not_equal to be consecutive and in the order of compare_op, as
    // the difference is used as the enumerator.
    const bool compares = function.bits >= token::less && function.bits <= token::not_equal;
    return compares ? std::optional(compare_op(function.bits - token::less)) : std::nullopt;
}

bool are_texts(held left, held right) { // in which the same characters have the same codes
    return short_vector::is(left.get()) && short_vector::is(right.get()) && left->element() == right->element() &&
           left->is_character();
}

std::optional<single_op> single_kernel(held function) {
    if (function == held::immediate(token::plus)) return op_single_plus;
    if (function == held::immediate(token::minus)) return op_single_reversed_minus; // the one minus each of the many
    if (function == held::immediate(token::times)) return op_single_times;
    return {};
}

} // namespace

// The function must be a code cell, as it is read as one without a test.
held op_combine_short(held function, const held& left, const held& right) {
    const code_cell* const cell = function.as<code_cell>();
    if (cell->code != held::immediate(token::product_dot)) return {};
    const held first = cell->left, second = cell->right;
    const bool are_whole = is_whole_vector(left) && is_whole_vector(right);
    // Texts are served only by = and ≠. With other functions they fall through to the test of
    // are_whole below and leave there.
    if (first == held::immediate(token::jot) && (are_whole || are_texts(left, right)))
        if (const std::optional<compare_op> comparison = comparison_of(second);
            comparison && (are_whole || *comparison == op_equal || *comparison == op_not_equal))
            return table_of_bits(*comparison, left, right);
    if (!are_whole) return {};
    if (first == held::immediate(token::plus) && second == held::immediate(token::times))
        return sum_of_products(left, right);
    const std::optional<single_op> operation = single_kernel(second);
    return first == held::immediate(token::jot) && operation ? table(*operation, left, right) : held{};
}

// Pairs are formed by running the kernel on the vector and on the same vector one item further: 3
// 5 9 with minus gives ¯2 ¯4. Nothing here looks at the left argument, so the caller must know
// that it is 2.
held op_combine_neighbours(held function, const held& vector) {
    const code_cell* const cell = function.as<code_cell>();
    const bool floats = vector->element() == float64 && !decimal_arithmetic() && short_vector::is(vector.get());
    if (cell->code != held::immediate(token::slash) || !(floats || is_whole_vector(vector))) return {};
    arith_op operation = op_minus;
    if (cell->left == held::immediate(token::plus))
        operation = op_plus;
    else if (cell->left == held::immediate(token::times))
        operation = op_times;
    else if (cell->left != held::immediate(token::minus))
        return {};
    // One item fewer than the vector has. Vectors of one or two items, with 0 or 1 pairs, are left
    // to the caller.
    const word count = vector->shape()[0] - 1;
    if (count < 2) return {};
    const element_type type = vector->element();
    const unsigned row = kernel_row(type), bytes = info_of(type).bytes;
    // The result keeps the type of the vector, so int8 items 100 100 28 under + don't fit, and the
    // answer is empty.
    pocket* const made = short_vector::make(type, count);
    const std::uint8_t* const items = vector->data();
    // Clears what earlier arithmetic left behind, so that the test after the kernel sees only its
    // own exceptions.
    if (floats) scal_take_fp_exceptions();
    const bool fits = // the table's rows begin with booleans, its columns with int8
        kern_table.direct[operation][row + 1][row](short_vector::items(made), items, items + bytes, count);
    if (fits && !(floats && scal_take_fp_exceptions())) return made;
    ws_free(made);
    return {};
}

// Handles up to 64 bits within a single word, without a loop over the items.
held op_scan_short(held function, const held& vector) {
    constexpr word most = 64;
    const code_cell* const cell = function.as<code_cell>();
    const bool all = cell->left == held::immediate(token::and_), any = cell->left == held::immediate(token::or_);
    if (cell->code != held::immediate(token::backslash) || !(all || any) || !short_vector::is(vector.get()) ||
        vector->element() != boolean || vector->shape()[0] > most)
        return {};
    const word count = vector->shape()[0], unlike = all ? ~word{} : 0;     // ∧\v is ~∨\~v
    // The swap puts the first item into the highest bit, so that a right shift moves items towards
    // later places. For ∧ the bits are inverted before and after, and one loop serves both scans.
    word items = __builtin_bswap64(*short_vector::items(vector)) ^ unlike; // the first one leads
    // After the shifts by 1, 2, 4 and so on to 32, each bit is the or of itself and all before it:
    // 0100 becomes 0110, then 0111. For ∧\1 1 0 1 the inverted 0010 becomes 0011, which inverts to
    // 1 1 0 0.
    for (unsigned distance = 1; distance < most; distance *= 2) items |= items >> distance;
    // Bits behind the last item can't have reached the items, as shifts only go towards later
    // places. The mask clears them in the result, where the inversion may have set them.
    pocket* const made = short_vector::make(boolean, count);
    *short_vector::items(made) = __builtin_bswap64((items ^ unlike) & ~word{} << (most - count));
    return made;
}

} // namespace zalvor
