// The table of vector kernels: loops that apply one operation to whole runs of items of one pair of element types.
//
// Callers put the narrower array, or the single item, first, and use the mirror operation when that exchanges the
// arguments. Slots for pairs that cannot arise that way are null. Counts are exact, 0 is allowed; nothing beyond the
// last item is written, save the rest of the last byte of a boolean result. The result may be the very data of an
// operand of the result's type. Float results are not tested: overflow, invalid operations and divisions by zero stay
// in the processor's exception flags.
#pragma once

#include <cstddef>
#include <cstdint>

namespace zalvor::kernels {

enum arith_op : unsigned { op_plus, op_minus, op_times, op_reversed_minus, op_maximum, op_minimum };
enum single_op : unsigned { op_single_plus, op_single_reversed_minus, op_single_times };
enum compare_op : unsigned {
    op_less,
    op_less_equal,
    op_equal,
    op_greater_equal,
    op_greater,
    op_not_equal,
};
constexpr compare_op mirror(compare_op op) { return op == op_not_equal ? op : compare_op(4 - op); }
enum divide_form : unsigned { divide_arrays, divide_single_left, divide_single_right };

// True when every result item fits the result type; after false the result is of no use.
using arith_kernel = bool (*)(void* out, const void* first, const void* second, std::size_t n);
// With a tolerance other than 0, comparisons that involve a float are tolerant.
using compare_kernel = void (*)(std::uint8_t* out, const void* first, const void* second, std::size_t n,
                                double tolerance);
// 0÷0 is 1, or every division by zero is 0 when division_by_zero_is_zero.
using divide_kernel = void (*)(double* out, const void* left, const void* right, std::size_t n,
                               bool division_by_zero_is_zero);
using select_kernel = void (*)(void* out, const std::uint8_t* bits, const void* pair, std::size_t n);
using unary_kernel = bool (*)(void* out, const void* items, std::size_t n);
using round_kernel = void (*)(double* out, const double* items, std::size_t n, double tolerance);
using type_kernel = unsigned (*)(const void* items, std::size_t n);
using bits_kernel = void (*)(std::uint64_t* out, const std::uint64_t* left, const std::uint64_t* right,
                             std::size_t words);

// In the indexes, t is an element type's code: boolean 1, int8 2, int16 3, int32 4, float64 5.
struct arith_rows {
    // [arith_op][t1 - 1][t2 - 2], t1 ≤ t2. The result has type t2, or in the widening table the next wider one.
    arith_kernel direct[6][5][4];
    arith_kernel direct_widen[4][4][3];

    // [single_op][t of the single item - 2][t of the array - 2][w]. The result has the wider of both types, or the
    // next wider one when w is 1. An array minus a single item is plus with the negated item.
    arith_kernel single_arith[3][4][4][2];

    // [0 maximum, 1 minimum][k]: k 0-3 item and array of type k + 2, k 4-6 a float64 item and an array of type k - 2.
    arith_kernel single_maxmin[2][8];
};

struct compare_rows {
    // [compare_op][row][t2 - 2]: rows 0-4 for a first array of type row + 1, rows 5-8 for a single item of type row
    // - 3.
    compare_kernel compare[6][9][4];
};

struct other_rows {
    // [divide_form][t of the dividend - 2][t of the divisor - 2]
    divide_kernel divide[3][4][4];

    // [t - 2]: the second operand's item where the bit of the first is 1; elsewhere 0, or 1.
    arith_kernel bool_or_zero[4];
    arith_kernel bool_or_one[4];

    // [truth table: bit 3 f(0,0), 2 f(0,1), 1 f(1,0), 0 f(1,1)], on whole words of booleans.
    bits_kernel bool_pair[16];

    // [log2 of the item's bytes]: pair[1] where the bit is 1, pair[0] elsewhere. The pair may lie in the result itself.
    select_kernel bool_select[4];

    // [t - 2]: the items without their sign, false when one is too narrow for that; their signs as int8; bits of the
    // positive ones, false when one is negative.
    unary_kernel magnitude[4];
    unary_kernel direction[4];
    unary_kernel positive[4];

    // [t - 2], up to int32: bits of the negated items; false when an item is neither 0 nor 1.
    unary_kernel bool_not[3];

    // [t - 2] for numbers, [t - 3] for wchar16 and wchar32: the code of the narrowest type that holds every item.
    type_kernel narrowest_type[7];
};

// Runs of items become one. Counts are at least 1, save for the sums.
enum fold_op : unsigned { fold_plus, fold_minus, fold_times, fold_maximum, fold_minimum };
using sum_kernel = std::int64_t (*)(const void* items, std::size_t n);
using count_kernel = std::int64_t (*)(const std::uint8_t* bits, std::size_t first_bit, std::size_t n);
using fold_kernel = double (*)(const void* items, std::size_t n);
using extreme_kernel = void (*)(void* out, const void* items, std::size_t n);
using rows_kernel = void (*)(void* accumulated, const void* items, std::size_t rows, std::size_t n);
using short_rows_kernel = bool (*)(void* out, const void* items, std::size_t rows, std::size_t n);
constexpr std::size_t longest_short_row = 48;

struct sum_rows {
    sum_kernel sum[3]; // [t - 2]: exact sums of integers

    // [how many sums - 1]: floats that are added to one sum, or to two by turns, from the first to the last.
    void (*add_in_order[2])(double* sums, const double* items, std::size_t n);
};
struct reduce_rows {
    count_kernel count_ones;
    fold_kernel fold[3][4];       // [fold_op][t - 2]: from the right, in float64
    extreme_kernel extreme[2][4]; // [0 maximum, 1 minimum][t - 2]: one item of type t

    // [fold_op][t - 2]: row f accumulated, for each row from the last one up; float64, or of type t for the extremes.
    rows_kernel columns[5][4];
    rows_kernel whole_columns[2]; // [t - 2]: sums in int32, which must hold them

    // [fold_op][t - 2]: each row of 2 or more items folded from the right; beyond longest_short_row only what has no
    // quicker way. Extremes have type t, sums and differences of integers the next wider type up to int32 (false: it is
    // too narrow), the rest is float64.
    short_rows_kernel short_rows[5][4];
};

// Each of `blocks` matrices of `rows` rows of n items is accumulated downwards, as so_far f item. Sums and differences
// (x0-x1+x2...) of integers are int32; false when that is too narrow. Extremes have type t, the rest is float64.
// A scan that goes on takes up the row before its own first one, whose place along the axis is an even number.
using scan_kernel = bool (*)(void* out, const void* items, std::size_t blocks, std::size_t rows, std::size_t n,
                             bool goes_on);
struct scan_rows {
    scan_kernel scan[5][4];       // [fold_op][t - 2]
    scan_kernel float_sums[2][3]; // [fold_plus or fold_minus][t - 2]: integers into float64
};

// left|right, both of type t; false when a result is out of range. Exception flags of no meaning may stay behind.
enum class repeats { none, left, right }; // a single item that meets every item of the other side
using residue_kernel = bool (*)(void* out, const void* left, const void* right, std::size_t n, repeats single,
                                double tolerance);
struct rounding_rows {
    residue_kernel residue[4]; // [t - 2]

    // The whole number that each item tolerantly stands for: below it, above it.
    round_kernel floor, ceiling;

    // [0 floor, 1 ceiling]: the same as int32; false when that is too narrow.
    bool (*round_to_whole[2])(std::int32_t* out, const double* items, std::size_t n, double tolerance);
};

// Items that change places. Bit positions count from the array's first bit; bits around the result's are kept.
struct move_rows {
    // [log2 of the item's bytes]
    void (*reverse[5])(void* out, const void* items, std::size_t n);
    void (*reverse_bits)(std::uint8_t* out, const std::uint8_t* bits, std::size_t first, std::size_t n);

    // The items whose bit in the mask is 1; `kept` tells how many there are.
    void (*compress[5])(void* out, const void* items, const std::uint8_t* mask, std::size_t n, std::size_t kept);
    void (*compress_bits)(std::uint8_t* out, std::size_t out_at, const std::uint8_t* bits, std::size_t at,
                          const std::uint8_t* mask, std::size_t n);

    // Rows of at least one bit, by turns from the left and from the right.
    void (*interleave_bits)(std::uint8_t* out, const std::uint8_t* left, std::size_t left_n, std::size_t left_step,
                            const std::uint8_t* right, std::size_t right_n, std::size_t right_step, std::size_t rows);

    // Bit (i, j) of the source, whose rows lie `step` apart, goes to place (j, i), in rows `out_step` apart.
    void (*transpose_bits)(std::uint8_t* out, std::size_t out_at, std::size_t out_step, const std::uint8_t* bits,
                           std::size_t at, std::size_t step, std::size_t rows, std::size_t columns);

    // [0 bits, 1 bytes, 2 pairs of bytes]: items of a table of 16 bytes, by indices from 0 that lie within it.
    void (*gather_short[3])(void* out, const std::int8_t* indices, const std::uint8_t* table, std::size_t n);

    // [t - 2]: first, first + 1, ...
    void (*count_up[4])(void* out, std::int64_t first, std::size_t n);
};

// Items that are repeated or spread out. `room` counts the items of the result that may be written to.
struct spread_rows {
    // [log2 of the item's bytes]: each item as often as its count says. Answers how many it wrote.
    std::size_t (*repeat[5])(void* out, std::size_t room, const void* items, const std::int32_t* counts, std::size_t n);

    // The next item where the bit of the mask is 1, the fill elsewhere.
    void (*expand[5])(void* out, const void* items, const std::uint8_t* mask, std::size_t n, const void* fill);

    // [0 int16, 1 int32]: first + i for every 1 at place i.
    void (*where[2])(void* out, std::size_t room, const std::uint8_t* bits, std::size_t n, std::int32_t first);

    // Rows of at most 16 bytes: byte j of the result's row is byte map[j] of the source's, or fill[j] for a negative
    // one.
    void (*shuffle_rows)(std::uint8_t* out, std::size_t out_bytes, const std::uint8_t* source, std::size_t source_bytes,
                         const std::int8_t* map, const std::uint8_t* fill, std::size_t rows);

    // [log2 of the item's bytes]: item (i, j) of the source, whose rows lie `step` apart, goes to place (j, i).
    void (*transpose[5])(void* out, std::size_t out_step, const void* items, std::size_t step, std::size_t rows,
                         std::size_t columns);
};

// Booleans, a word at a time. Results are written from their first bit on, unless a place is given.
constexpr std::size_t longest_bit_row = 64;
struct bit_rows {
    // Every bit becomes the parity of the ones up to it; with `complement`, all that for the zeros.
    void (*running_parity)(std::uint8_t* out, const std::uint8_t* bits, std::size_t n, bool complement);

    // For each row of n bits: whether any is 1, or whether all are.
    void (*test_rows)(std::uint8_t* out, const std::uint8_t* bits, std::size_t rows, std::size_t n, bool all);

    // For rows of n bits, at most longest_bit_row: the number of ones.
    void (*count_rows)(std::int8_t* out, const std::uint8_t* bits, std::size_t rows, std::size_t n);

    // For rows of at most longest_bit_row bits: ∨\ or ≠\ of each; with `complement`, ∧\ or =\.
    void (*accumulate_rows)(std::uint8_t* out, const std::uint8_t* bits, std::size_t rows, std::size_t n, bool parity,
                            bool complement);

    // For such short rows, too: bit j of the result's is bit map[j] of the source's, or 0 for a negative one.
    void (*shuffle_bit_rows)(std::uint8_t* out, std::size_t out_n, const std::uint8_t* bits, std::size_t n,
                             const std::int8_t* map, std::size_t rows);

    void (*repeat_each_bit)(std::uint8_t* out, const std::uint8_t* bits, std::size_t n, std::size_t times); // 1 or more
    std::size_t (*repeat_bits)(std::uint8_t* out, std::size_t out_at, const std::uint8_t* bits, std::size_t at,
                               const std::int32_t* counts, std::size_t n);
    void (*expand_bits)(std::uint8_t* out, std::size_t out_at, const std::uint8_t* bits, std::size_t at,
                        const std::uint8_t* mask, std::size_t n);
};

struct matrix_view { // of float64, row after row, `step` items apart
    double* items;
    std::size_t step;
};
struct product_rows {
    // Rows × n by n × columns, added to what is in the result in the order of n.
    void (*add_products)(matrix_view out, matrix_view left, matrix_view right, std::size_t rows, std::size_t n,
                         std::size_t columns);

    // The product alone, of matrices without gaps.
    void (*times_matrix)(double* out, const double* left, const double* right, std::size_t rows, std::size_t n,
                         std::size_t columns);

    // Each pair (x, y) becomes (cx+sy, cy-sx), or when it is reflected (cx+sy, sx-cy).
    void (*turn)(double* x, double* y, std::size_t n, double c, double s, bool reflected);
};

struct elementary_rows {
    // What the library's exp gives; false when a result is out of range. Exception flags of no meaning may stay behind.
    bool (*exponential)(double* out, const double* items, std::size_t n);
};

// The circle functions ¯7 to 7, as far as there is a kernel: [function + last_circle]. False when a result is complex.
// An item alone has the same result as among others, on every processor. Exception flags of no meaning may stay behind.
constexpr int last_circle = 7;
struct circle_rows {
    bool (*circle[2 * last_circle + 1])(double* out, const double* items, std::size_t n);
};

// As circle_rows, but false also when a result is out of range, or its rule knows more: ⍟ to base 1.
struct logarithm_rows {
    void (*logarithm)(double* out, const double* items, std::size_t n); // of positive numbers
    bool (*logarithm_to_base)(double* out, const double* bases, const double* items, std::size_t n, repeats single);
};
struct power_rows {
    bool (*power)(double* out, const double* bases, const double* exponents, std::size_t n, repeats single);
};

// Complex numbers, pairs of floats. Up to 64 of them share a word `doubts`, the first one has its lowest bit: 1 where
// there is no answer here. Equality answers a word of booleans.
struct complex_rows {
    void (*complex_product)(double* out, const double* left, const double* right, std::size_t n, repeats single);
    std::uint64_t (*complex_quotient)(double* out, const double* left, const double* right, std::size_t n,
                                      repeats single); // doubts
    std::uint64_t (*complex_equal)(const double* left, const double* right, std::size_t n, repeats single,
                                   double tolerance, std::uint64_t& doubts);
    void (*complex_magnitude)(double* out, const double* items, std::size_t n); // any number of them; perhaps infinite
};

struct kernel_table : arith_rows,
                      compare_rows,
                      other_rows,
                      sum_rows,
                      reduce_rows,
                      rounding_rows,
                      move_rows,
                      product_rows,
                      elementary_rows,
                      circle_rows,
                      logarithm_rows,
                      power_rows,
                      complex_rows,
                      scan_rows,
                      spread_rows,
                      bit_rows {};

enum class kernel_set { baseline, avx2, avx512 };
bool kern_set_runs(kernel_set set); // on this processor
const kernel_table& kern_rows_of(kernel_set set);
extern const kernel_table kern_table; // the widest set that runs

} // namespace zalvor::kernels
