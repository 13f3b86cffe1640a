/*
 * Recognises a few compositions of primitives by the codes of their functions and computes them
 * without building the array in between. op_atop_fast and op_fork_fast, at the end, pick a
 * candidate from the functions; the candidate then looks at the types, shapes and system variables
 * that it depends on. The searches, the count and the roll make these checks before they write
 * reg.result, so that after a false answer the functions can still be called one after the other
 * on the same arguments.
 */
#include "operators/fast/compfast.h"

#include "arrays/runs.h"
#include "core/parse.h"
#include "kernels/kern_table.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "operators/fast/run_folds.h"
#include "operators/op.h"
#include "operators/operands/operand_body.h"
#include "operators/operands/whole_arrays.h"
#include "scalar/first_index.h"
#include "scalar/scal.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/sysvars/random.h"

#include <algorithm>
#include <bit>
#include <optional>

namespace zalvor {

namespace {

using enum element_type;

bool is(held function, token::code code) { return exec_unwrapped(function) == held::immediate(code); }

// ---- Where a comparison first holds, or first fails: x(∨/=)y, x(1∊=)y, x(1⍳⍨=)y ----

enum class question { is_there, is_there_none, where };

// Looks for the first place where the comparison gives the wanted bit. For 3 5 7 = 5 with 1
// wanted, that is place 1, so where answers 2 if ⎕IO is 1. When there is no such place, at equals
// n, and where answers one past the last index, as ⍳ does.
bool op_atop_compare_search(held comparison, bool wanted, question asked) {
    const auto is_list = [](const slot& s) { return s->is_plain() && s->rank() <= 1; };
    if (!comparison.is_immediate() || !is_list(reg.left) || !is_list(reg.right)) return false;
    const unsigned code = unsigned(comparison.bits);
    const word left = reg.left->item_count(), right = reg.right->item_count(), n = left == 1 ? right : left;
    // Lists of different lengths are refused, unless one has a single item, which then goes with
    // all items of the other. So are empty lists and pairs of single items.
    if (n <= 1 || (right != 1 && right != n) || !scal_can_find_first(code, reg.left->element(), reg.right->element()))
        return false;
    const word at = scal_find_first(code, wanted, {reg.left->element(), reg.left->data(), 0, left == 1},
                                    {reg.right->element(), reg.right->data(), 0, right == 1}, n, quad_ct());
    // For is_there the bit is 1 when a place was found, for is_there_none when it was not. That is
    // how ∧/ is answered: it is 1 if no 0 turns up.
    reg.result.set(asked == question::where ? pock_from_u64(at + word(quad_io()))
                                            : pock_bool((at < n) == (asked == question::is_there)));
    return true;
}

// The number sought must be 1 or 0 and says which outcome of the comparison to look for. Any other
// number leaves the work to the ordinary calls.
bool search_for(held bit, held comparison, question asked) {
    const bool one = op_is_number(bit, 1);
    return (one || op_is_number(bit, 0)) && op_atop_compare_search(comparison, one, asked);
}

// Takes f as ⍳∘1 or ⍳∘0, or as a reduction by ∨ or ∧. The arguments have at most one axis, so
// reducing along the first or the last is the same.
bool search_by(held f, held comparison) {
    if (const code_cell* const bound = op_derived_by(f, token::jot))
        return is(bound->left, token::iota) && search_for(bound->right, comparison, question::where);
    const code_cell* reduction = op_derived_by(f, token::slash);
    if (!reduction) reduction = op_derived_by(f, token::slash_first);
    if (!reduction) return false;
    if (is(reduction->left, token::or_)) return op_atop_compare_search(comparison, true, question::is_there);
    return is(reduction->left, token::and_) && op_atop_compare_search(comparison, false, question::is_there_none);
}

// ---- ≢∪ ----

// One bit for each value from the lowest to the highest.
template <class Unit> word count_in_range(std::span<const Unit> cells, Unit lowest, word range) {
    // range is highest less lowest, and one word more than range / 64 has room for its bit. From
    // ¯3 to 70 the range is 73, which takes 2 words, and the cell 70 sets bit 9 of the second.
    std::vector<word> seen(range / 64 + 1);
    for (const Unit cell : cells) {
        const word at = word(std::int64_t(cell) - lowest);
        seen[at / 64] |= word(1) << at % 64;
    }
    return word(kernels::kern_table.count_ones(reinterpret_cast<std::uint8_t*>(seen.data()), 0, 64 * seen.size()));
}

// The table holds the values themselves; 0 marks a free place, and is counted apart.
template <class Unit> word op_count_unique_hash(std::span<const Unit> cells, bool floats) {
    constexpr word multiplier = 0xCDB1706871324149, negative_zero = word(1) << 63;
    // Makes the table more than twice as long as the cells are many: 1000 cells give 11 bits and
    // 2048 places. So a free place remains, and the probing below comes to an end.
    const int bits = std::bit_width(cells.size()) + 1;
    std::vector<Unit> table(word(1) << bits);
    word count = 0;
    bool has_zero = false;
    for (const Unit cell : cells) {
        // Doubles arrive here as 64-bit integers, in which negative zero has the sign bit alone
        // and would count as a second value. For other types that pattern is a value of its own.
        if (cell == 0 || (floats && word(cell) == negative_zero)) {
            has_zero = true;
            continue;
        }
        // The upper half is mixed into the lower one, and the top bits of the product give a place
        // within the table.
        word at = (word(cell) ^ word(cell) >> 32) * multiplier >> (64 - bits);
        while (table[at] != 0 && table[at] != cell) at = (at + 1) & (table.size() - 1);
        // The exchange gives back 0 if the place was free, which makes the value a new one.
        // Otherwise the same value is written over itself and nothing is added.
        count += std::exchange(table[at], cell) == 0;
    }
    return count + has_zero;
}

// Treats a whole major cell as one integer of its width, whatever its items are, and compares the
// bits. There must be at least one cell, as minmax needs one; count_unique_cells sees to that.
template <class Unit> word count_distinct(const pocket* array) {
    constexpr word most_bits_per_cell = 64;
    const std::span cells(array->data<Unit>(), array->shape()[0]);
    // The difference of two 64-bit values might overflow, so these go straight to the hash table.
    if constexpr (sizeof(Unit) < sizeof(word)) {
        const auto [lowest, highest] = std::ranges::minmax(cells);
        const word range = word(std::int64_t(highest) - lowest);
        // Keeps the bit table to about one word for each cell: 100 cells may span 6400, but a span
        // of 6464 goes to the hash table.
        if (range / most_bits_per_cell <= cells.size()) return count_in_range(cells, lowest, range);
    }
    return op_count_unique_hash(cells, array->element() == float64);
}

std::optional<word> count_unique_cells(const pocket* array) {
    // An array without items is refused here, which also keeps the division by count below from
    // dividing by zero.
    if (!array->is_plain() || array->rank() == 0 || array->item_count() == 0) return {};
    const element_info& info = info_of(array->element());
    // Under a tolerance, numbers with different bits may be equal, and comparing bits would count
    // too many.
    if (info.floating && scal_mode_in_force().tolerance != 0) return {};
    const word count = array->shape()[0];
    // A 10 by 4 table of int8 has 4 items in a row, so 4 shifted by 3 makes 32 and its rows are
    // counted as int32.
    switch (array->item_count() / count << info.log2_bits) { // bits of a cell
    // Cells of one bit have at most two values: the first bit's, and the other one if it is found
    // before the end.
    case 1: return 1 + (pock_find_bit(array->data(), 0, count, !bit_at(array->data(), 0)) < count);
    case 8: return count_distinct<std::int8_t>(array);
    case 16: return count_distinct<std::int16_t>(array);
    case 32: return count_distinct<std::int32_t>(array);
    case 64: return count_distinct<std::int64_t>(array);
    default: return {};
    }
}

bool op_count_unique() {
    const std::optional<word> count = count_unique_cells(reg.right.get());
    if (count) reg.result.set(pock_from_u64(*count));
    return count.has_value();
}

// ---- ?⍴ ----

template <class T> void roll_into(element_type type, std::int32_t limit, unsigned rank, const word* shape) {
    random_draws draws;
    for (T& item : pock_span<T>(pock_new_shaped(reg.result, type, rank, shape))) item = T(draws.roll(limit));
    draws.keep();
}

void roll_bits(unsigned rank, const word* shape) {
    constexpr word at_once = 256;
    random_draws draws;
    pocket* const bits = pock_new_shaped(reg.result, boolean, rank, shape);
    const word count = bits->item_count();
    // Without a seed, eight bits come from one draw, and 10 bits take 2 bytes. With a seed there
    // is one draw for each item, as in roll_into.
    if (draws.seedless())
        std::generate_n(bits->data(), (count + 7) / 8, [&] { return std::uint8_t(draws.below(at_once)); });
    else
        for (word i = 0; i < count; ++i) set_bit_at(bits->data(), i, draws.roll(2));
    draws.keep();
}

bool op_atop_roll_reshape() {
    const auto is_whole = [](const slot& s) { return s->is_numeric() && s->element() <= int32; };
    if (!is_whole(reg.right) || reg.right->rank() != 0 || !is_whole(reg.left) || reg.left->rank() > 1) return false;
    const std::int32_t limit = pock_item_int(reg.right.get(), 0, 0);
    const word axes = reg.left->item_count();
    // Limits below 2 and an empty or overlong shape go the ordinary way, as do the zero and
    // negative lengths met below.
    if (limit < 2 || axes == 0 || axes > max_rank) return false;
    const unsigned rank = unsigned(axes);
    word shape[max_rank];
    for (unsigned a = 0; a < rank; ++a) {
        const std::int32_t length = pock_item_int(reg.left.get(), a, 0);
        if (length <= 0) return false;
        shape[a] = word(length);
    }
    // With ⎕IO 1 the values would be 1 and 2, which don't fit into bits.
    if (limit == 2 && quad_io() == 0)
        roll_bits(rank, shape);
    else if (limit <= INT8_MAX)
        roll_into<std::int8_t>(int8, limit, rank, shape);
    else if (limit <= INT16_MAX)
        roll_into<std::int16_t>(int16, limit, rank, shape);
    else
        roll_into<std::int32_t>(int32, limit, rank, shape);
    return true;
}

// ---- ≢¨⊂ and f/¨⊂ ----

bool op_atop_each_partition(held f) {
    constexpr std::int32_t level_of_partition = 3; // from this ⎕ML on ⊂ is another function
    const code_cell* const each = op_derived_by(f, token::each);
    if (!each || quad_ml() >= level_of_partition) return false;
    if (is(each->left, token::tally)) return op_partition_fast(token::tally);
    const code_cell* const reduction = op_derived_by(each->left, token::slash);
    const held function = reduction ? exec_unwrapped(reduction->left) : held{};
    return op_is_scalar_dyadic(function) && op_partition_fast(unsigned(function.bits));
}

} // namespace

// g runs first, so its code picks the candidate, and f must then fit it. With one argument ≢∪ is
// the sole candidate.
bool op_atop_fast(held f, held g) {
    g = exec_unwrapped(g);
    if (reg.left.empty()) return is(g, token::unique) && is(f, token::tally) && op_count_unique();
    switch (g.bits) {
    case token::rho: return is(f, token::roll) && op_atop_roll_reshape();
    case token::enclose: return op_atop_each_partition(f);
    case token::less... token::not_equal: return search_by(f, g);
    default: return false;
    }
}

// Covers A∊x h y and A⍳⍨x h y, where A is 0 or 1 and h a comparison. Since h needs both arguments,
// a call with one is refused at once.
bool op_fork_fast(held left_tine, held g, held h) {
    if (reg.left.empty()) return false;
    if (is(g, token::epsilon)) return search_for(left_tine, exec_unwrapped(h), question::is_there);
    const code_cell* const swapped = op_derived_by(g, token::commute);
    return swapped && is(swapped->left, token::iota) && search_for(left_tine, exec_unwrapped(h), question::where);
}

} // namespace zalvor
