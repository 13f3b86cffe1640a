// The few kernels that gain much from registers of 64 bytes and the instructions that come with them. The rest of that
// set is the one for AVX2, which also takes the cases that these leave.
#include "kernels/wide/kern_wide.h"

#include <immintrin.h>

namespace zalvor::kernels {

namespace {

using std::size_t;
using byte = std::uint8_t;
using i32 = std::int32_t;
using u64 = std::uint64_t;

constexpr size_t register_bytes = 64, register_bits = 8 * register_bytes, int32_lanes = 16, float_lanes = 8;
constexpr unsigned int32_column = 2;

// The kernels that fall back on this use it without a test, so kern_widen must have set it before
// any of them runs.
const kernel_table* narrower;

// Fewer than 4096 bits go to the narrower kernel whole. Otherwise that kernel counts only the
// ends, and `before`, at most 511, cannot pass the end.
std::int64_t count_ones(const byte* bits, size_t start, size_t n) {
    constexpr size_t chains = 4, at_once = chains * register_bits;
    if (n < 2 * at_once) return narrower->count_ones(bits, start, n);
    // The negative modulo 512 is the distance in bits to the next boundary of 64 bytes. With
    // `bits` on a boundary and `start` 3 it is 509, so `at` is 512 and the loads, which require
    // alignment, begin at byte 64.
    const size_t before = -(8 * reinterpret_cast<size_t>(bits) + start) % register_bits, end = start + n;
    size_t at = start + before;
    __m512i ones[chains] = {};
    for (; at + at_once <= end; at += at_once)
        for (size_t k = 0; k < chains; ++k)
            ones[k] += _mm512_popcnt_epi64(_mm512_load_si512(bits + at / 8 + k * register_bytes));
    return _mm512_reduce_add_epi64(ones[0] + ones[1] + ones[2] + ones[3]) + narrower->count_ones(bits, start, before) +
           narrower->count_ones(bits, at, end - at);
}

// Parities within each byte are a product with a matrix of bits; those across the bytes, a product without carries.
void running_parity(byte* out, const byte* bits, size_t n, bool complement) {
    // Items run from the highest bit of a byte down, so bit 7 of the product is the first item
    // alone and bit 0 the parity of all eight: 0x40 becomes 0x7F.
    const __m512i bits_so_far = _mm512_set1_epi64(0xFFFEFCF8F0E0C080), all = _mm512_set1_epi8(-1);
    const __m512i flip = _mm512_set1_epi8(-complement), last_bit = _mm512_set1_epi8(1);
    // With `complement` the zeros are counted instead of the ones, and a carry of all ones turns
    // their parity: a leading 1 has met no zeros and gives 1.
    u64 carry = -u64(complement);
    const auto accumulated = [&](__m512i items) {
        const __m512i within = _mm512_gf2p8affine_epi64_epi8(items ^ flip, bits_so_far, 0);
        const u64 odd = _mm512_test_epi8_mask(within, last_bit);
        // The product with all ones makes bit k the parity of bits 0 to k of `odd`. Taking `odd`
        // out again leaves the parity of the bytes before byte k, to which the carry adds that of
        // the earlier registers.
        const u64 odd_so_far = _mm_cvtsi128_si64(_mm_clmulepi64_si128(_mm_cvtsi64_si128(odd), _mm_set1_epi8(-1), 0));
        const u64 turned = odd_so_far ^ odd ^ carry;
        // The shift spreads the last parity over 64 bits, so the carry is all zeros or all ones.
        // Each call changes it, so registers must come in order from the front.
        carry ^= u64(std::int64_t(odd_so_far) >> 63);
        return _mm512_mask_sub_epi8(within, turned, all, within);
    };
    // Whole words of 64 bits are read and written: 100 items take 16 bytes, and both arrays need
    // room for that.
    const size_t bytes = (n + 63) / 64 * 8;
    size_t i = 0;
#pragma GCC unroll 4
    for (; i + register_bytes <= bytes; i += register_bytes)
        _mm512_storeu_si512(out + i, accumulated(_mm512_loadu_si512(bits + i)));
    // At most 56 bytes remain, so the shift stays below 64. When none do, the mask is 0 and
    // nothing is stored.
    const u64 rest = (u64(1) << (bytes - i)) - 1;
    _mm512_mask_storeu_epi8(out + i, rest, accumulated(_mm512_maskz_loadu_epi8(rest, bits + i)));
}

// An item is 65536 times its high half, plus its low half. Within a safe_run the sums of both halves fit 32 bits. That
// of the items, `wrapped`, may overflow, but `wrapped` less 65536 times `high` is still the sum of the low halves.
std::int64_t sum_int32(const void* items, size_t n) {
    // A lane takes 32768 items in a run. Its high halves sum to -2^30 at the lowest, its low
    // halves to 32768 * 65535 = 2147450880 at the most.
    constexpr size_t safe_run = int32_lanes << 15;
    const auto x = static_cast<const i32*>(items);
    if (n < register_bytes) return narrower->sum[int32_column](x, n);
    size_t i = -reinterpret_cast<size_t>(x) % register_bytes / sizeof(i32);
    std::int64_t total = narrower->sum[int32_column](x, i);
    while (i + int32_lanes <= n) {
        __m512i wrapped{}, high{};
        const size_t end = n - i < safe_run ? n : i + safe_run;
#pragma GCC unroll 4
        for (; i + int32_lanes <= end; i += int32_lanes) {
            const __m512i v = _mm512_loadu_si512(x + i);
            wrapped = _mm512_add_epi32(wrapped, v);
            high = _mm512_add_epi32(high, _mm512_srai_epi32(v, 16));
        }
        // The item -1 has the high half -1 and the low half 65535, and -65536 + 65535 is -1 again.
        // The low sums are never negative, hence the unsigned reading.
        const auto highs = __v16si(high), lows = __v16si(_mm512_sub_epi32(wrapped, _mm512_slli_epi32(high, 16)));
        for (size_t k = 0; k < int32_lanes; ++k) total += std::int64_t(highs[k]) * 0x10000 + std::uint32_t(lows[k]);
    }
    return total + narrower->sum[int32_column](x + i, n - i);
}

template <fold_op Op> __m512i extreme(__m512i a, __m512i b) {
    return Op == fold_maximum ? _mm512_max_epi32(a, b) : _mm512_min_epi32(a, b);
}

// Takes a single column in a single block; other shapes and fewer than 16 rows go to the narrower
// kernel. With `goes_on` the item just before `result` must hold the extreme so far, because the
// scan starts from it.
template <fold_op Op>
bool running_extreme(void* result, const void* items, size_t blocks, size_t rows, size_t n, bool goes_on) {
    if (blocks != 1 || n != 1 || rows < int32_lanes)
        return narrower->scan[Op][int32_column](result, items, blocks, rows, n, goes_on);
    const auto out = static_cast<i32*>(result);
    const auto x = static_cast<const i32*>(items);
    __m512i so_far = _mm512_set1_epi32(goes_on ? *(out - 1) : x[0]);
    // `so_far` has the same value in all its lanes. If no item beats it, the register is already
    // the answer and `so_far` can stay.
    const auto accumulated = [&](__m512i v) {
        v = extreme<Op>(v, so_far);
        if (_mm512_cmpneq_epi32_mask(v, so_far) == 0) return v; // records are rare, unless the items are in order
        // Each lane is joined with the one 1, 2, 4 and then 8 places before it, while lanes of
        // `so_far` slide in at the front. For a maximum with 5 so far, 3 7 4 2 becomes 5 7 5 5,
        // then 5 7 7 5, then 5 7 7 7.
        v = extreme<Op>(v, _mm512_alignr_epi32(v, so_far, int32_lanes - 1));
        v = extreme<Op>(v, _mm512_alignr_epi32(v, so_far, int32_lanes - 2));
        v = extreme<Op>(v, _mm512_alignr_epi32(v, so_far, int32_lanes - 4));
        v = extreme<Op>(v, _mm512_alignr_epi32(v, so_far, int32_lanes - 8));
        so_far = _mm512_permutexvar_epi32(_mm512_set1_epi32(int32_lanes - 1), v);
        return v;
    };
    const auto some = [&](size_t first, size_t count) {
        // Lanes beyond `count`, which is below 16, are filled from `so_far`. That changes no
        // extreme, so a count of 0 leaves everything as it was.
        const auto lanes = __mmask16((1 << count) - 1);
        _mm512_mask_storeu_epi32(out + first, lanes, accumulated(_mm512_mask_loadu_epi32(so_far, lanes, x + first)));
    };
    size_t i = -reinterpret_cast<size_t>(out) % register_bytes / sizeof(i32);
    some(0, i);
    for (; i + int32_lanes <= rows; i += int32_lanes)
        _mm512_storeu_si512(out + i, accumulated(_mm512_loadu_si512(x + i)));
    some(i, rows - i);
    return true;
}

// As in kern_exp.cpp, results that are in doubt are left to the library. With exact products a table of sixteen powers
// of 2 is enough, and that lies in registers.
class exponentials {
  public:
    // Each power is kept as the nearest double and what that rounding took off, so that `of` can
    // work with more digits than a double has.
    exponentials() {
        for (unsigned i = 0; i < steps; ++i) {
            const long double exact = __builtin_exp2l(static_cast<long double>(i) / steps);
            power_[i / float_lanes][i % float_lanes] = double(exact);
            rest_[i / float_lanes][i % float_lanes] = double(exact - double(exact));
        }
    }

    // Splits x into k sixteenths of ln 2 and a small r, so that the result is 2^(k/16) times e^r.
    // For x = 1, k is 23: entry 7 of the table, scaled by 2.
    __m512d of(__m512d x, __mmask8& doubts) const {
        const __mmask8 tame = _mm512_cmp_pd_mask(_mm512_abs_pd(x), all(safe_range), _CMP_LE_OQ);
        // At this size a double has no room for a fraction, so the sum is rounded to a whole
        // number and its low bits are those of k. The permutations below use the lowest four as
        // their index.
        const __m512d moved = plus_product(all(round_to_whole), x, all(steps / ln2)), k = moved - round_to_whole;
        const __m512d r_high = plus_product(x, k, all(-ln2 / steps)), r_low = k * (-ln2_rest / steps),
                      r = r_high + r_low;
        __m512d series = all(1.0 / 40320);
        for (const double factorial : factorials) series = plus_product(all(1 / factorial), series, r);
        // The series leaves out 1 and `r_high`, which go into `high`, where the error of rounding
        // can be recovered as `beside`.
        series = plus_product(r_low, series, r * r);

        const __m512d power = _mm512_permutex2var_pd(power_[0], __m512i(moved), power_[1]);
        const __m512d rest = _mm512_permutex2var_pd(rest_[0], __m512i(moved), rest_[1]);
        const __m512d high = plus_product(power, power, r_high), beside = plus_product(power - high, power, r_high);
        const __m512d low = plus_product(plus_product(rest, rest, r) + beside, power, series);
        const __m512d result = high + low, lost = high - result + low;
        // A result is certain if adding the lost part, slightly enlarged, still does not change
        // it. Lanes outside `safe_range`, and NaN, compare as 0 under the mask and so become
        // doubts too.
        doubts = ~_mm512_mask_cmp_pd_mask(tame, plus_product(result, lost, all(middle_test)), result, _CMP_EQ_OQ);
        // The scaling rounds its exponent down, which also suits negative k: -1 takes entry 15 and
        // the factor 1/2.
        return _mm512_scalef_pd(result, k * (1.0 / steps));
    }

  private:
    static constexpr unsigned steps = 16;
    static constexpr double ln2 = 0x1.62e42fefa39efp-1, ln2_rest = 0x1.abc9e3b39803fp-56;
    static constexpr double round_to_whole = 0x1.8p52, safe_range = 600, middle_test = 1.031;
    static constexpr double factorials[] = {5040, 720, 120, 24, 6, 2};

    static __m512d all(double x) { return _mm512_set1_pd(x); }
    static __m512d plus_product(__m512d a, __m512d b, __m512d c) { return _mm512_fmadd_pd(b, c, a); }

    __m512d power_[2], rest_[2];
};

// Returns false if a result is infinite or NaN. Within a group only doubted items need that test,
// since the others lie within 600 of zero.
bool exponential(double* out, const double* items, size_t n) {
    constexpr size_t group = 1024;
    static const exponentials table;
    bool finite = true;
    size_t start = 0;
    for (; start + group <= n; start += group) {
        double doubted[group + float_lanes]; // the results may have taken the items' place
        i32 places[group + float_lanes];
        size_t count = 0;
        __m256i place = _mm256_setr_epi32(0, 1, 2, 3, 4, 5, 6, 7);
#pragma GCC unroll 4
        for (size_t i = start; i < start + group; i += float_lanes) {
            const __m512d x = _mm512_loadu_pd(items + i);
            __mmask8 doubts;
            _mm512_storeu_pd(out + i, table.of(x, doubts));
            _mm512_storeu_pd(doubted + count, _mm512_mask_compress_pd(x, doubts, x));
            _mm256_storeu_epi32(places + count, _mm256_mask_compress_epi32(place, doubts, place));
            // Whole registers were stored, but the count grows by the doubts alone, so the next
            // store overwrites the surplus.
            count += __builtin_popcount(doubts);
            place = _mm256_add_epi32(place, _mm256_set1_epi32(float_lanes));
        }
        for (size_t i = 0; i < count; ++i)
            finite &= (out[start + places[i]] = __builtin_exp(doubted[i])) <= __DBL_MAX__;
    }
    // The call stands first because && would skip the last items once `finite` is false.
    return narrower->exponential(out + start, items + start, n - start) && finite;
}

} // namespace

// Only the address of `of_avx2` is kept, so that table must live as long as the kernels are used.
// It must not be `rows` itself, or a kernel that falls back would call itself.
void kern_widen(kernel_table& rows, const kernel_table& of_avx2) {
    narrower = &of_avx2;
    rows.count_ones = count_ones;
    rows.running_parity = running_parity;
    rows.sum[int32_column] = sum_int32;
    rows.scan[fold_maximum][int32_column] = running_extreme<fold_maximum>;
    rows.scan[fold_minimum][int32_column] = running_extreme<fold_minimum>;
    rows.exponential = exponential;
}

} // namespace zalvor::kernels
