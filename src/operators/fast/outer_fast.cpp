/*
 * Computes outer products without calling the operand for each pair. op_outer_fast sorts by
 * operand and arguments: a constant fills the result, scalar functions of simple arrays go to
 * op_outer_scalar, and some functions of nested items become searches or comparisons of numbers.
 * op_outer_scalar tries rows of bits, then write_rows, then choose_rows, and leaves the rest to
 * compute_rows. The arguments lie in reg.left and reg.right and get replaced on the way, so a
 * helper that may decline does so before it replaces them.
 */
#include "operators/fast/outer_fast.h"

#include "arrays/cat.h"
#include "arrays/mixed.h"
#include "arrays/nest.h"
#include "arrays/runs.h"
#include "arrays/search/search.h"
#include "arrays/select/index.h"
#include "kernels/kern_table.h"
#include "memory/heap/long_work.h"
#include "memory/values/number_types.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "operators/operands/whole_arrays.h"
#include "operators/reduce/bits.h"
#include "scalar/scal.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace zalvor {

namespace {

using enum element_type;

// A row for each item on the left, a column for each one on the right.
struct table {
    unsigned rank;
    const word* shape;
    // Counted when the table is made, and kept while the helpers put other arrays into the
    // registers. That is why t is handed on and not made again.
    word rows = reg.left->item_count(), columns = reg.right->item_count();
};

// Booleans: a row of the result is one of two, as the item on the left is 0 or 1.
void combine_bits(unsigned truth, const table& t) {
    const word words = (t.columns + 63) / 64;
    std::vector<word> row(2 * words);
    const std::uint8_t* const right = reg.right->data();
    for (const unsigned left : {0u, 1u})
        for (word i = 0; i < words; ++i) {
            word bits = 0;
            // The last word takes only the bytes there are: 70 columns fill 9 bytes, so the second
            // word copies 1 and its other bits stay 0.
            std::memcpy(&bits, right + 8 * i, std::min<word>(8, (t.columns + 7) / 8 - 8 * i));
            // truth holds the results for 0 0, 0 1, 1 0 and 1 1 from bit 3 down to bit 0. For ≠ it
            // is 0110, so the row for a 0 on the left copies the bits and the row for a 1 inverts
            // them.
            const unsigned on_zero = truth >> (3 - 2 * left) & 1, on_one = truth >> (2 - 2 * left) & 1;
            row[left * words + i] = (on_one ? bits : 0) | (on_zero ? ~bits : 0);
        }
    pock_new_shaped(reg.result, boolean, t.rank, t.shape);
    for (word i = 0; i < t.rows; ++i, ws_work_on()) {
        const word* const from = &row[bit_at(reg.left->data(), i) ? words : 0];
        // Rows follow each other without gaps, so one may start within a byte. Exactly t.columns
        // bits are copied, which leaves out those that ~ has set past the end.
        pock_copy_bits(reg.result->data(), i * t.columns, reinterpret_cast<const std::uint8_t*>(from), 0, t.columns);
    }
}

// Long rows are computed one by one. Short ones come as many at a time as stay in the cache, with both arguments
// stretched to cover them.
void compute_rows(unsigned function, const table& t) {
    constexpr word long_row = 256, items_at_once = 8192;
    // 100 columns make 81 rows at a time, or 8100 items. t.columns must not be 0 here;
    // op_outer_scalar has dealt with empty results before.
    const word rows_at_once = t.columns >= long_row ? 1 : items_at_once / t.columns;
    result_in_parts result(t.rank, t.shape);
    temp_entry left, right{pock_share(reg.right.value)};
    for (word first = 0; first < t.rows; first += rows_at_once) {
        const word rows = std::min(rows_at_once, t.rows - first), count = rows * t.columns;
        // The stretched right argument serves all batches of the same size. The last batch may be
        // smaller and needs it shorter.
        if (first == 0 || rows != rows_at_once) op_reshape(right, 1, &count);
        if (rows == 1) {
            left.set(pock_item_at(reg.left, first));
        } else {
            item_place to(pock_new_shaped(left, reg.left->element(), 1, &rows)), from(reg.left.get(), first);
            items_copy(to, from, rows);
            // With 3 columns the left items 5 6 become 5 5 5 6 6 6, to meet the right items 1 2 3
            // 1 2 3.
            op_repeat_items(left, t.columns, 1, &count);
        }
        result.append(op_compute(function, left, right));
    }
    result.finish();
}

// + - and ×: the type that holds every result is known beforehand, so the kernel writes each row in its place.
bool write_rows(unsigned function, const table& t) {
    using namespace kernels;
    constexpr word worth_a_call = 16;
    single_op op;
    switch (function) {
    case token::plus: op = op_single_plus; break;
    case token::minus: op = op_single_reversed_minus; break;
    case token::times: op = op_single_times; break;
    default: return false;
    }
    if (t.columns < worth_a_call || !op_has_real_items(reg.left.get()) || !op_has_real_items(reg.right.get()))
        return false;
    const double left = op_largest_magnitude(reg.left.get()), right = op_largest_magnitude(reg.right.get());
    // For sizes up to 200 and 300, sums stay within 500 and products within 60000, which is too
    // much for a signed 16-bit type.
    const double bound = function == token::times ? left * right : left + right;
    // Never narrower than either argument, as both are converted to this type below.
    const element_type type = std::max({type_for_numbers_up_to(bound), reg.left->element(), reg.right->element()});
    if (type == float64 && (decimal_arithmetic() || !std::isfinite(bound))) return false;
    pock_coerce_slot(reg.left, type);
    pock_coerce_slot(reg.right, type);
    const arith_kernel kernel = kern_table.single_arith[op][kernel_row(type)][kernel_row(type)][0];
    const word bytes = info_of(type).bytes;
    std::uint8_t* const out = pock_new_shaped(reg.result, type, t.rank, t.shape)->data();
    for (word i = 0; i < t.rows; ++i, ws_work_on())
        kernel(out + i * t.columns * bytes, reg.left->data() + i * bytes, reg.right->data(), t.columns);
    return true;
}

// Booleans on the left choose between two rows.
bool choose_rows(unsigned function, const table& t) {
    if (reg.left->element() != boolean || t.rows <= 2) return false;
    const word ones = word(kernels::kern_table.count_ones(reg.left->data(), 0, t.rows));
    if (ones == 0 || ones == t.rows) return false; // the other row may not exist
    // For 1 0 1∘.÷2 4 the two rows are 0 0 and 0.5 0.25. The bits on the left are then themselves
    // the numbers of the rows to take: 1, 0 and 1.
    constexpr std::int8_t both[] = {0, 1};
    const word shape[] = {std::size(both), t.columns};
    temp_entry bits{reg.left.give()};
    reg.left.set(pock_from_vector(int8, both, std::size(both)));
    // This table counts its rows from reg.left, so the 0 and 1 must already be there.
    compute_rows(function, {std::size(shape), shape});
    op_reshape(bits, 1, &t.rows);
    reg.left.take(reg.result);
    reg.right.take(bits);
    idx_select_cells(0);
    op_reshape(reg.result, t.rank, t.shape);
    return true;
}

void op_outer_scalar(unsigned function, const table& t) {
    if (t.rows == 0 || t.columns == 0) return op_fill_bits(false, t.rank, t.shape);
    if (t.rows == 1 || t.columns == 1) {
        reg.result.set(op_compute(function, reg.left, reg.right));
        return op_reshape(reg.result, t.rank, t.shape);
    }
    // Squeezing comes before the test for booleans, so that zeros and ones kept in a wider type
    // can be combined as bits too.
    pock_squeeze(reg.left.get());
    pock_squeeze(reg.right.get());
    if (reg.left->element() == boolean && reg.right->element() == boolean && scal_truth_table(function) != 0)
        return combine_bits(scal_truth_table(function), t);
    if (!write_rows(function, t) && !choose_rows(function, t)) compute_rows(function, t);
}

// ∘., of simple items: the rows of a matrix of two columns.
void make_pairs(const table& t) {
    const word count = t.rows * t.columns;
    // 1 2∘.,3 4 puts 1 1 2 2 beside 3 4 3 4. Each row of that matrix becomes one item: 1 3, 1 4, 2
    // 3 and 2 4.
    op_repeat_items(reg.left, t.columns, 1, &count);
    op_reshape(reg.right, 1, &count);
    prim_catenate_axis(1, true);
    reg.right.take(reg.result);
    prim_enclose_trailing(1);
    op_reshape(reg.result, t.rank, t.shape);
}

// Searches: each item of one argument keeps its table for all the items of the other one.
bool search_with_fixed_items(unsigned function, bool left_fixed, const table& t) {
    const slot &fixed = left_fixed ? reg.left : reg.right, &moving = left_fixed ? reg.right : reg.left;
    const auto is_long = [](held item) {
        return item->is_array() && item->item_count() >= kept_search_table::shortest_array;
    };
    if (!fixed->is_nested() || std::ranges::none_of(pock_span<held>(fixed.get()), is_long)) return false;
    temp_entry results;
    pock_new_shaped(results, nested, t.rank, t.shape);
    for (word i = 0; i < fixed->item_count(); ++i) {
        // memory outlives the inner loop, so a table made for this item can serve all the searches
        // in it. The next fixed item starts with an empty one.
        temp_entry array{pock_item_at(fixed, i)}, memory;
        for (word j = 0; j < moving->item_count(); ++j) {
            const temp_entry item{pock_item_at(moving, j)};
            const kept_search_table keep(memory, array);
            const held result = left_fixed ? op_compute(function, array, item) : op_compute(function, item, array);
            // A fixed item stands for a row if it is on the left, and for a column if on the
            // right. With 3 columns, the right item i = 2 and the left item j = 1 meet at 1 × 3 +
            // 2 = 5.
            results->items()[left_fixed ? i * t.columns + j : j * t.columns + i] = result;
        }
    }
    pock_simplify(results);
    reg.result.take(results);
    return true;
}

bool match_by_numbers(unsigned comparison, const table& t) {
    constexpr word worth_a_search = 11;
    if (std::min(t.rows, t.columns) < worth_a_search || !op_outer_exact_items()) return false;
    // From here on equal numbers stand for matching items, so = and ≠ do the work of ≡ and ≢.
    op_number_items();
    op_outer_scalar(comparison, t);
    return true;
}

} // namespace

bool op_outer_fast(held operand, unsigned rank, const word* shape) {
    const table t{rank, shape};
    if (const held constant = op_constant_of(operand)) {
        op_fill_result(constant, rank, shape);
        return true;
    }
    if (!operand.is_immediate()) return false;
    const unsigned function = unsigned(operand.bits);
    const bool simple = reg.left->is_plain() && reg.right->is_plain();
    if (simple && scal_is_dyadic(function)) {
        op_outer_scalar(function, t);
        return true;
    }
    // Empty results and single pairs are declined here, while scalar functions of simple arrays
    // have been handled above whatever their size.
    if (t.rows * t.columns <= 1) return false;
    switch (function) {
    case token::comma: return simple && (make_pairs(t), true);
    case token::depth: return match_by_numbers(token::equal, t);
    case token::tally: return match_by_numbers(token::not_equal, t);
    // ⍳ and ∪ look things up in their left argument, but ~, ∊ and ∩ in their right one. The side
    // that is searched is the one whose table is worth keeping.
    case token::iota:
    case token::unique: return search_with_fixed_items(function, true, t);
    case token::tilde:
    case token::epsilon:
    case token::intersection: return search_with_fixed_items(function, false, t);
    default: return false;
    }
}

bool op_outer_exact_items() {
    if (!reg.left->is_nested() || !reg.right->is_nested()) return false;
    const auto is_exact = [](held item) { return item->is_plain() && !info_of(item->element()).floating; };
    // With a tolerance, a may match b and b match c although a doesn't match c, so no numbering
    // could tell which floating items match.
    return scal_mode_in_force().tolerance == 0 || (std::ranges::all_of(pock_span<held>(reg.left.get()), is_exact) &&
                                                   std::ranges::all_of(pock_span<held>(reg.right.get()), is_exact));
}

void op_number_items() {
    const word count = reg.left->item_count();
    // Has to be asked before reg.left is replaced, since afterwards the two would differ.
    const bool same = reg.left.value == reg.right.value;
    temp_entry list{pock_share(reg.left.value)};
    op_reshape(list, 1, &count);
    // With origin 1, 'ab' 'cd' 'ab' against 'cd' 'xy' gives 1 2 1 and 2 4. Each item gets the
    // place of the first one on the left that matches it, and one found nowhere gets a number that
    // no left item has.
    reg.left.set(op_compute(token::iota, list, reg.left));
    reg.right.set(same ? pock_share(reg.left.value) : op_compute(token::iota, list, reg.right));
}

} // namespace zalvor
