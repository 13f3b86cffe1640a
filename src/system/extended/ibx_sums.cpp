// Services of ⌶ from 9000 on that compare, count, add up and find extremes: see ibx.h.
#include "codes/messages/general_messages.h"
#include "memory/heap/long_work.h"
#include "system/extended/ibx.h"
#include "system/extended/ibx_args.h"

#include <cmath>
#include <numeric>

namespace zalvor {

using namespace ibx;

namespace {

using i32 = std::int32_t;
using wrapping = std::uint32_t;

// Booleans and floats are among the types not served, and neither are characters against numbers.
bool has_row_kernel() {
    constexpr type_set served{char8, wchar8, wchar16, wchar32, int8, int16, int32};
    return served.has(left().type()) && served.has(right().type()) &&
           reg.left->is_character() == reg.right->is_character();
}

// Both comparison tolerances are set to 0 inside the model, so items must be exactly equal to
// match.
action match_rows() { return by_model(9001, "{⎕CT←0 ⋄ ⎕DCT←0 ⋄ ⍺∧.=⍵}"); }

// Each item of the product gathers step(left item, right item) from the first pair to the last.
template <class Sum, class T, class Step> void multiply(element_type type, Step step) {
    const word rows = reg.left->shape()[0], n = reg.left->shape()[1], columns = reg.right->shape()[1];
    reg.result.set(pock_new_matrix(type, rows, columns));
    if (columns == 0) return;
    const T *const a = reg.left->data<T>(), *const b = reg.right->data<T>();
    Sum* out = reg.result->data<Sum>();
    for (word i = 0; i < rows; ++i, out += columns) {
        ws_work_on();
        std::fill_n(out, columns, 0);
        // Adds up a whole row of the right matrix at a time, so that both matrices are read in the
        // order of storage. This is why the row of sums must be zeroed first, and with n = 0 it
        // stays zero. For std::equal_to, the left row 1 2 against the columns 1 2 and 5 5 gives 2
        // 0.
        for (word k = 0; k < n; ++k)
            for (word j = 0; j < columns; ++j) out[j] += step(a[i * n + k], b[k * columns + j]);
    }
}

void check_inner_lengths() { require(reg.left->shape()[1] == reg.right->shape()[0], err::length); }

// The test gets the left item first, so std::greater counts the places where the left is greater:
// 3 1 4 against 2 2 2 gives 2. Two empty vectors give 0.
template <class Test> action count_pairs(Test test) {
    left().vector(), right().vector().of_length(left().count());
    const std::span<i32> a = left().of({int32}).items<i32>(), b = right().of({int32}).items<i32>();
    return give(pock_from_u64(std::inner_product(a.begin(), a.end(), b.begin(), word(0), std::plus(), test)));
}

action minimum(operand items) {
    // The primitive returns the minimum first and the maximum second.
    const temp_entry both{prim_vector_min_max(items)};
    return give(pock_item_at(both, 0));
}

} // namespace

// Types that no kernel serves get no result. 9002⌶ takes any type if both arrays are large, as if it searched an index.
action ibx_rowmatch() { return has_row_kernel() ? match_rows() : action::act_none; }

action ibx_rowmatch_by_index() {
    constexpr word worth_an_index = 41;
    // The axes that remain are all but the last on the left and all but the first on the right.
    // The max keeps the rank of a scalar from wrapping below 0.
    const unsigned left_axes = std::max(left()->rank(), 1u) - 1, right_axes = std::max(reg.right->rank(), 1u) - 1;
    const bool large = pock_shape_count(left_axes, reg.left->shape()) >= worth_an_index &&
                       pock_shape_count(right_axes, reg.right->shape() + 1) >= worth_an_index;
    return large ? match_rows() : ibx_rowmatch();
}

action ibx_int_inner_product(ibx_product which) {
    using enum ibx_product;
    left().of_rank(2, err::nonce), right().of_rank(2, err::nonce);
    check_inner_lengths();
    // With a multiple of 8 columns, each row fills whole bytes once the flags are stored as
    // booleans.
    left().of({int32}, err::nonce), right().of({int32}, err::nonce).that(reg.right->shape()[1] % 8 == 0, err::nonce);
    if (which == count_equal || which == any_equal)
        multiply<i32, i32>(int32, std::equal_to());
    else
        multiply<i32, i32>(int32, std::less_equal());
    // The counts are themselves the result for two of the products. The other two ask whether
    // there was a match at all, so each full count is then turned into 0 or 1.
    if (which == count_equal || which == count_not_above) return action::act_none;
    for (i32& count : pock_span<i32>(reg.result.get())) count = count != 0;
    return stored_as(boolean);
}

action ibx_float_matrix_product() {
    left().of_rank(2), right().of_rank(2);
    left().of({float64}), right().of({float64});
    check_inner_lengths();
    multiply<double, double>(float64, std::multiplies());
    // An overflow shows up as an infinity or a NaN in the finished sums, so one pass at the end is
    // enough.
    for (const double sum : pock_span<double>(reg.result.get())) require(std::isfinite(sum));
    return action::act_none;
}

action ibx_count_not_below_first() {
    left().selector();
    return give(pock_from_u64(with_integers(right().vector().not_empty().of(integers), [](auto items) {
        // The first item counts itself, so the answer is at least 1: 3 1 4 3 gives 3. It is read
        // without a test, which is why the vector mustn't be empty.
        return word(std::ranges::count_if(items, [first = items[0]](auto x) { return x >= first; }));
    })));
}

action ibx_count_greater() { return count_pairs(std::greater()); }
action ibx_equal_count() { return count_pairs(std::equal_to()); }

action ibx_float_sum() {
    const bool backwards = optional_selector();
    const std::span<double> x = right().vector().of({float64}).items<double>();
    // The direction matters because floats round at each step: 1E16 ¯1E16 1 adds up to 1 forwards
    // but to 0 backwards. Hence accumulate, which keeps to the order.
    const double sum =
        backwards ? std::accumulate(x.rbegin(), x.rend(), 0.0) : std::accumulate(x.begin(), x.end(), 0.0);
    require(std::isfinite(sum));
    return give(pock_from_float(sum));
}

action ibx_float_plus_scan() {
    const bool backwards = optional_selector();
    const std::span<double> sums = zeroed_result<double>(float64, right().vector().of({float64}).count()),
                            x = right().items<double>();
    // The check at the end reads the first or last sum, which an empty vector doesn't have.
    if (x.empty()) return action::act_none;
    // Backwards, item i is the sum from i to the end: 1 2 3 gives 6 5 3.
    if (backwards)
        std::partial_sum(x.rbegin(), x.rend(), sums.rbegin());
    else
        std::partial_sum(x.begin(), x.end(), sums.begin());
    // One test of the final total is enough, because a running sum that has become infinite or NaN
    // can't become finite again.
    require(std::isfinite(backwards ? sums.front() : sums.back()));
    return action::act_none;
}

action ibx_int32_double() {
    left().selector();
    const std::span<wrapping> doubled = zeroed_result<wrapping>(int32, right().of({int32}).vector().count());
    // Unsigned, so that overflow is defined and wraps: 1073741824 becomes ¯2147483648.
    std::ranges::transform(right().items<wrapping>(), doubled.begin(), [](wrapping x) { return 2 * x; });
    return action::act_none;
}

action ibx_block_sums_at_offset() {
    constexpr word block = 16, margin = 64, fewest_items = 256, cache_line = block * sizeof(wrapping);
    const word offset = left().scalar().of({int8}).selector(block - 1, err::limit),
               n = right().vector().of({int32}).count();
    require(n >= fewest_items, err::limit);
    // The margin leaves room for the offset: 256 items give (256 - 64) / 16 = 12 sums, and even
    // from offset 15 the last block ends at item 207.
    const std::span<wrapping> sums = zeroed_result<wrapping>(int32, (n - margin) / block);
    // Negating the address modulo the line gives the bytes up to the next line: 16 bytes past a
    // boundary leaves 48, so 12 items are skipped.
    const wrapping* x = reg.right->data<wrapping>();
    // Offset 0 stands for the first item that begins a cache line.
    x += offset != 0 ? offset : -reinterpret_cast<word>(x) % cache_line / sizeof(wrapping);
    for (wrapping& sum : sums) sum = std::accumulate(x, x + block, wrapping(0)), x += block;
    return action::act_none;
}

action ibx_min_max_variants() {
    left().of({int8}).scalar(), right().vector().not_empty();
    // Only checked: the minimum and maximum come out the same whatever the selector.
    left().selector(2);
    return give(prim_vector_min_max(right().of(machine_numbers)));
}

action ibx_int32_max_or() {
    const bool bitwise = left().selector(2) != 0;
    const std::span<i32> x = right().vector().of({int32}).not_empty().items<i32>();
    // 1 2 4 gives 7 for the bits and 4 for the maximum.
    return give(pock_from_int(bitwise ? std::reduce(x.begin(), x.end(), 0, std::bit_or()) : std::ranges::max(x)));
}

action ibx_small_int_min() {
    optional_selector();
    const operand items = right().vector().of({int8, int16}).not_empty();
    // The minimum is put back into the type of the argument, even if a narrower one could hold it.
    return stored_as(items.type(), minimum(items));
}

action ibx_int8_min() {
    if (reg.left) err_signal(err::syntax, why::function_does_not_take_left_argument);
    return minimum(right().of({int8}).vector().not_empty(err::domain));
}

action ibx_min_max() { return give(prim_vector_min_max(sole().not_empty().of(machine_numbers))); }

} // namespace zalvor
