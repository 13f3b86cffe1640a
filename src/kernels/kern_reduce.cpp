// Sums, extremes and folds of runs of items: the kernels of `reduce_rows` in kern_table.h. This file is compiled once
// for each instruction set, which KERNEL_SET names.
#include "kernels/kern_bits.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

using i8 = std::int8_t;
using i16 = std::int16_t;
using i32 = std::int32_t;

#ifdef __AVX2__
// Ones in groups of sixteen registers. Adders on the bits leave one register in sixteen to be counted.
constexpr size_t words_at_once = 64;
// The variables from ones to eights are binary digits of a counter kept for each bit position, so
// a group of sixteen registers sends a single carry, of weight 16, to the table lookup.
std::int64_t count_groups(const uint64_t* words, size_t groups) {
    using bits = vector_of<uint64_t>;
    const auto count = [](bits v) { // the table says how many ones each number from 0 to 15 has, for half a byte
        const __m256i table = _mm256_broadcastsi128_si256(_mm_set_epi64x(0x0403030203020201, 0x0302020102010100));
        const auto of = [&](bits half) { return _mm256_shuffle_epi8(table, __m256i(half & 0x0F0F0F0F0F0F0F0F)); };
        return bits(_mm256_sad_epu8(_mm256_add_epi8(of(v), of(v >> 4)), __m256i{}));
    };
    // A full adder: when digit, a and b are all 1 they make three, so digit stays 1 and another 1
    // is carried to the next digit.
    const auto carry = [](bits& digit, bits a, bits b) {
        const bits either = a ^ b, out = (a & b) | (either & digit);
        digit ^= either;
        return out;
    };
    bits ones{}, twos{}, fours{}, eights{}, sixteens{};
    const auto of_two = [&](const uint64_t* w) { return carry(ones, load_vector(w), load_vector(w + 4)); };
    const auto of_four = [&](const uint64_t* w) { return carry(twos, of_two(w), of_two(w + 8)); };
    const auto of_eight = [&](const uint64_t* w) { return carry(fours, of_four(w), of_four(w + 16)); };
    for (; groups != 0; --groups, words += words_at_once)
        sixteens += count(carry(eights, of_eight(words), of_eight(words + 32)));
    const bits total = 16 * sixteens + 8 * count(eights) + 4 * count(fours) + 2 * count(twos) + count(ones);
    return std::int64_t(total[0] + total[1] + total[2] + total[3]);
}
#endif

// Ones among n bits from a bit position on.
std::int64_t count_ones(const byte* bits, size_t start, size_t n) {
    if (n == 0) return 0;
    if (n <= 64) return __builtin_popcountll(bits_from(bits, start, n) & top_bits(n));
    const size_t last = (start + n - 1) / 64;
    size_t i = start / 64;
    // With start 10 and n 100, last is 1. This takes the first 46 bits of word 1 and takes off the
    // first 10 of word 0, which is counted whole further down: 46 - 10 + 64 = 100 bits. Until then
    // the number may be below zero.
    std::int64_t ones = __builtin_popcountll(word_at(bits, last) & top_bits(start + n - 64 * last)) -
                        __builtin_popcountll(word_at(bits, i) & top_bits(start % 64));
#ifdef __AVX2__
    // The last word stays out, being counted already. Whole words can be loaded as they lie in
    // memory, since the order of their bits changes no count.
    if (const size_t groups = (last - i) / words_at_once) {
        ones += count_groups(reinterpret_cast<const uint64_t*>(bits) + i, groups);
        i += groups * words_at_once;
    }
#endif
    for (; i < last; ++i) ones += __builtin_popcountll(word_at(bits, i));
    return ones;
}

template <class Op, class T> void extreme(void* out, const void* items, size_t n) {
    constexpr size_t lanes = vector_bytes / sizeof(T), chains = 4; // so that no step waits for the one before
    const T* const x = static_cast<const T*>(items);
    T best = x[0];
    if (n < lanes) {
        for (size_t i = 1; i < n; ++i) best = Op::apply(x[i], best);
    } else {
        // The last register of items goes in first and stands for the tail, since an extreme may
        // see an item twice. With 4 lanes and 22 items the loops cover 0 to 19 and this covers 18
        // to 21.
        const auto last = load_vector(x + n - lanes);
        vector_of<T> chain[chains] = {last, last, last, last};
        size_t i = 0;
        for (; i + chains * lanes <= n; i += chains * lanes)
            for (size_t k = 0; k < chains; ++k) chain[k] = Op::apply(load_vector(x + i + k * lanes), chain[k]);
        for (; i + lanes <= n; i += lanes) chain[0] = Op::apply(load_vector(x + i), chain[0]);
        T lane[lanes];
        store_vector(lane, Op::apply(Op::apply(chain[0], chain[1]), Op::apply(chain[2], chain[3])));
        for (size_t k = 0; k < lanes; ++k) best = Op::apply(lane[k], best);
    }
    *static_cast<T*>(out) = best;
}

// x[0] f (x[1] f ( ... x[n-1]))
template <class Op, class A, class T> inline A folded(const T* x, size_t n) {
    A r = x[n - 1];
    // Subtraction over 5 3 1 starts from 1, then gives 3 - 1 = 2 and 5 - 2 = 3. A single item
    // skips the loop, and n must not be 0.
    for (size_t i = n - 1; i-- != 0;) r = Op::apply(A(x[i]), r);
    return r;
}
template <class Op, class T> double fold(const void* items, size_t n) {
    return folded<Op, double>(static_cast<const T*>(items), n);
}

// On entry accumulated holds the fold of the rows that come after these, so a long run can be
// given in parts, the last part first. With no rows it stays as it was.
template <class Op, class A, class T> void columns(void* accumulated, const void* items, size_t rows, size_t n) {
    A* const a = static_cast<A*>(accumulated);
    const T* x = static_cast<const T*>(items) + rows * n;
    if (n == 2) { // as of complex numbers: the pair stays in registers
        A first = a[0], second = a[1];
        for (; rows != 0; --rows, x -= 2) first = Op::apply(A(x[-2]), first), second = Op::apply(A(x[-1]), second);
        a[0] = first, a[1] = second;
        return;
    }
    // Two rows at a time load and store a once instead of twice. The lower row must go in first,
    // as the fold runs from the end: of 5 rows, 4 and 3 go first, then 2 and 1, and row 0 is left
    // for the last loop.
    for (; rows >= 2; rows -= 2) {
        x -= 2 * n;
#pragma GCC ivdep
        for (size_t i = 0; i < n; ++i) a[i] = Op::apply(A(x[i]), Op::apply(A(x[n + i]), a[i]));
    }
    if (rows == 1) {
        x -= n;
#pragma GCC ivdep
        for (size_t i = 0; i < n; ++i) a[i] = Op::apply(A(x[i]), a[i]);
    }
}

// What short rows are computed in, and what their results are stored as.
template <class Op, class T> struct short_fold {
    // Sums of one-byte items are computed in i16, which holds 256 of them at worst: 256 × -128 =
    // -32768. Nothing here tests that, so the caller must keep such rows short enough.
    static constexpr bool in_floats = std::is_floating_point_v<T> || std::is_same_v<Op, multiply>;
    using whole = std::conditional_t<sizeof(T) == 1, i16, std::conditional_t<sizeof(T) == 2, i32, std::int64_t>>;
    using work = std::conditional_t<is_extreme<Op>, T, std::conditional_t<in_floats, double, whole>>;
    using result = std::conditional_t<std::is_same_v<work, std::int64_t>, i32, work>;

    result* out;
    uint64_t beyond = 0; // has high bits once a result did not fit

    // Only int64 values stored as i32 are tested. One that fits gives 0 to 2³² - 1 here, with an
    // empty high half; 2³¹ gives 2³² and -2³¹ - 1 gives -1, which both have high bits.
    void put(size_t row, work value) {
        if constexpr (!std::is_same_v<work, result>) beyond |= uint64_t(value - INT32_MIN);
        out[row] = result(value);
    }
    template <size_t N> void rows_of(const T* x, size_t rows) {
#pragma GCC ivdep
        for (size_t row = 0; row < rows; ++row) put(row, folded<Op, work>(x + row * N, N));
    }
    void rows_of(const T* x, size_t rows, size_t n) {
        constexpr size_t together = 4; // their steps don't wait for each other
        size_t row = 0;
        for (; row + together <= rows; row += together, x += together * n) {
            work r[together];
            for (size_t k = 0; k < together; ++k) r[k] = x[k * n + n - 1];
            for (size_t i = n - 1; i-- != 0;) {
                for (size_t k = 0; k < together; ++k) r[k] = Op::apply(work(x[k * n + i]), r[k]);
                asm(""); // keeps the vectoriser from a loop that is too short for it
            }
            for (size_t k = 0; k < together; ++k) put(row + k, r[k]);
        }
        for (; row < rows; ++row, x += n) put(row, folded<Op, work>(x, n));
    }
};

// False means that some result did not fit in i32; out is then filled all the same, with cut
// values. Its type must match the operation: the items' own for extremes, double for products, i16
// for sums of i8.
template <class Op, class T> bool short_rows(void* out, const void* items, size_t rows, size_t n) {
    using folder = short_fold<Op, T>;
    folder f{static_cast<typename folder::result*>(out)};
    const T* const x = static_cast<const T*>(items);
    switch (n) {
    case 2: f.template rows_of<2>(x, rows); break;
    case 3: f.template rows_of<3>(x, rows); break;
    case 4: f.template rows_of<4>(x, rows); break;
    default: f.rows_of(x, rows, n);
    }
    return f.beyond >> 32 == 0;
}

#define BY_TYPE(kernel, op) {kernel<op, i8>, kernel<op, i16>, kernel<op, i32>, kernel<op, double>}
template <class Op, class T>
constexpr rows_kernel columns_of = columns<Op, std::conditional_t<is_extreme<Op>, T, double>, T>;
#define BY_OP_AND_TYPE(kernel)                                                                                         \
    {BY_TYPE(kernel, add), BY_TYPE(kernel, subtract), BY_TYPE(kernel, multiply), BY_TYPE(kernel, keep_larger),         \
     BY_TYPE(kernel, keep_smaller)}

} // namespace

extern const reduce_rows reduce;
// The sums in whole_columns run in i32 without a test. Starting from 0, 2²⁴ rows of -128 or 2¹⁶
// rows of -32768 just reach -2³¹, so the caller must not accumulate more rows than that.
constinit const reduce_rows reduce = {
    .count_ones = count_ones,
    .fold = {BY_TYPE(fold, add), BY_TYPE(fold, subtract), BY_TYPE(fold, multiply)},
    .extreme = {BY_TYPE(extreme, keep_larger), BY_TYPE(extreme, keep_smaller)},
    .columns = BY_OP_AND_TYPE(columns_of),
    .whole_columns = {columns<add, i32, i8>, columns<add, i32, i16>},
    .short_rows = BY_OP_AND_TYPE(short_rows),
};

} // namespace zalvor::kernels::KERNEL_SET
