// Divide, square root, and the roads between booleans, narrow types and wide ones. Types have the numbers that
// memory/pocket.h gives them: 1 booleans, 2 to 4 integers of 8, 16 and 32 bits, 5 floats, 7 to 9 characters. These are
// the kernels of `other_rows` in kern_table.h, which tells what each takes and answers.
#include "kernels/kern_loops.h"

#include <utility>

namespace zalvor::kernels::KERNEL_SET {
namespace {

// Parts without a zero among the divisors, nearly all, are divided at once. A settled division by zero never reaches
// the processor, so that it sets no exception flag.
template <class Left, class Right>
void divide(double* out, const Left& left, const Right& right, size_t n, bool division_by_zero_is_zero) {
    constexpr size_t part = 512; // while the processor still divides, it tests the next divisors
    for (size_t start = 0; start < n; start += part) {
        const size_t count = chunk_at(start, n, part);
        const auto a = left.at(start, count);
        const auto b = right.at(start, count);
        double* const r = out + start;
        flag_beside<decltype(b[0])> zeros = 0;
        for (size_t i = 0; i < count; ++i) zeros |= b[i] == 0;
        if (zeros) {
            for (size_t i = 0; i < count; ++i) {
                const double x = a[i], y = b[i];
                // 5÷0 is left to the processor and gives infinity, while 0÷0 is 1. With
                // division_by_zero_is_zero both are 0, without a division.
                if (y != 0 || (x != 0 && !division_by_zero_is_zero))
                    r[i] = x / y;
                else
                    r[i] = division_by_zero_is_zero ? 0 : 1;
            }
        } else {
#pragma GCC ivdep
            for (size_t i = 0; i < count; ++i) r[i] = double(a[i]) / double(b[i]);
        }
    }
}

// Form decides which side is a single item; that one is read in its own type and becomes a double
// once, before the loops.
template <unsigned Form, unsigned L, unsigned R>
void divide_kernel_of(double* out, const void* left, const void* right, size_t n, bool division_by_zero_is_zero) {
    const item<L>* const a = static_cast<const item<L>*>(left);
    const item<R>* const b = static_cast<const item<R>*>(right);
    if constexpr (Form == divide_arrays)
        divide(out, array_of<item<L>>{a}, array_of<item<R>>{b}, n, division_by_zero_is_zero);
    else if constexpr (Form == divide_single_left)
        divide(out, repeated<double>{double(*a)}, array_of<item<R>>{b}, n, division_by_zero_is_zero);
    else
        divide(out, array_of<item<L>>{a}, repeated<double>{double(*b)}, n, division_by_zero_is_zero);
}

// Where a bit is 1 the item passes, elsewhere Otherwise stands: with Otherwise 0, bits 1 0 and
// items 7 9 give 7 0. Items and result have the same type, and the answer is true whatever the
// items are.
template <unsigned Otherwise, unsigned T> bool bool_or(void* out, const void* bits, const void* items, size_t n) {
    return with_array<1>(bits, [=](auto operand) {
        for (size_t start = 0; start < n; start += chunk) {
            const size_t count = chunk_at(start, n);
            const auto chosen = operand.at(start, count);
            const item<T>* const x = static_cast<const item<T>*>(items) + start;
            item<T>* const r = static_cast<item<T>*>(out) + start;
#pragma GCC ivdep
            for (size_t i = 0; i < count; ++i) r[i] = chosen[i] ? x[i] : item<T>(Otherwise);
        }
        return true;
    });
}

// Every function of two bits is an exclusive or of constant, left, right and their conjunction.
template <unsigned Truth>
void bool_pair(std::uint64_t* out, const std::uint64_t* left, const std::uint64_t* right, size_t words) {
    // Truth holds, from its bit of value 8 down to that of 1, the results for left and right 00,
    // 01, 10, 11. The 7 of "or" gives none 0, by_right 1, by_left 1 and by_both 0^1^1^1 = 1, so
    // a^b^(a&b).
    constexpr unsigned none = Truth >> 3 & 1, by_right = none ^ (Truth >> 2 & 1), by_left = none ^ (Truth >> 1 & 1);
    constexpr unsigned by_both = none ^ by_right ^ by_left ^ (Truth & 1);
#pragma GCC ivdep
    for (size_t i = 0; i < words; ++i) {
        const std::uint64_t a = left[i], b = right[i];
        out[i] = (0 - std::uint64_t(none)) ^ (by_left ? a : 0) ^ (by_right ? b : 0) ^ (by_both ? a & b : 0);
    }
}
// The index in the row is the truth table itself, so the sequence has to bring all 16 numbers.
template <size_t... Truth> constexpr void bool_pairs(other_rows& rows, std::index_sequence<Truth...>) {
    ((rows.bool_pair[Truth] = bool_pair<Truth>), ...);
}

// The pair is copied to locals before the first write: it may lie at any address, and the loop
// need not read it again. Its first unit stands for a 0, its second for a 1.
template <class Unit> void bool_select(void* out, const byte* bits, const void* pair, size_t n) {
    Unit from[2];
    __builtin_memcpy(from, pair, sizeof from);
    const Unit zero = from[0], one = from[1];
    with_array<1>(bits, [=](auto operand) {
        for (size_t start = 0; start < n; start += chunk) {
            const size_t count = chunk_at(start, n);
            const auto chosen = operand.at(start, count);
            Unit* const r = static_cast<Unit*>(out) + start;
#pragma GCC ivdep
            for (size_t i = 0; i < count; ++i) r[i] = chosen[i] ? one : zero;
        }
    });
}

// Items other than 0 and 1 betray themselves by their bits: 0, 1 and 2 give all = 3, and 3 & ~1
// isn't 0. The test comes once per chunk, so on false the earlier chunks of out are already
// written.
template <unsigned T> bool bool_not(void* out, const void* items, size_t n) {
    alignas(32) byte masks[chunk];
    for (size_t start = 0; start < n; start += chunk) {
        const size_t count = chunk_at(start, n);
        const item<T>* const x = static_cast<const item<T>*>(items) + start;
        item<T> all = 0;
        for (size_t i = 0; i < count; ++i) {
            all |= x[i];
            masks[i] = x[i] == 0 ? 255 : 0;
        }
        if (all & ~1) return false;
        pack_bits(static_cast<byte*>(out) + start / 8, masks, count);
    }
    return true;
}
// A negative item ends the work with false, though earlier chunks have been written; a zero just
// gives the bit 0. The flag is an integer as wide as the items, since a double takes no |=.
template <unsigned T> bool positive(void* out, const void* items, size_t n) {
    alignas(32) byte masks[chunk];
    for (size_t start = 0; start < n; start += chunk) {
        const size_t count = chunk_at(start, n);
        const item<T>* const x = static_cast<const item<T>*>(items) + start;
        flag_beside<item<T>> negative = 0;
        for (size_t i = 0; i < count; ++i) {
            negative |= x[i] < 0;
            masks[i] = x[i] > 0 ? 255 : 0;
        }
        if (negative) return false;
        pack_bits(static_cast<byte*>(out) + start / 8, masks, count);
    }
    return true;
}

// The smallest integer has no positive counterpart: for 8 bits -128 becomes 128 in unsigned
// arithmetic, without overflow, and is -128 again when stored, so all turns negative and the
// answer is false. The result is filled nonetheless. Floats leave all at 0 and answer true.
template <unsigned T> bool magnitude(void* out, const void* items, size_t n) {
    const item<T>* const x = static_cast<const item<T>*>(items);
    item<T>* const r = static_cast<item<T>*>(out);
    flag_beside<item<T>> all = 0; // negative once a size does not fit
#pragma GCC ivdep
    for (size_t i = 0; i < n; ++i) {
        if constexpr (T == 5)
            r[i] = __builtin_fabs(x[i]);
        else
            all |= r[i] = x[i] < 0 ? item<T>(-std::uint32_t(x[i])) : x[i];
    }
    return all >= 0;
}
template <unsigned T> bool direction(void* out, const void* items, size_t n) {
    const item<T>* const x = static_cast<const item<T>*>(items);
    std::int8_t* const r = static_cast<std::int8_t*>(out);
#pragma GCC ivdep
    for (size_t i = 0; i < n; ++i) r[i] = (x[i] > 0) - (x[i] < 0);
    return true;
}

// all comes as unsigned, so a negative item makes it large and rules out booleans. The limits are
// powers of two, hence magnitudes joined by "or" reach one just when a single magnitude does.
constexpr unsigned code_of(std::uint32_t all, std::uint32_t magnitudes) {
    if (all <= 1) return 1;
    if (magnitudes < 0x80) return 2;
    return magnitudes < 0x8000 ? 3 : 4;
}

// `all` collects the items, `magnitudes` each item or, when it is negative, its complement.
template <unsigned T> unsigned narrowest_integer(const void* items, size_t n) {
    using I = item<T>;
    I all = 0, magnitudes = 0;
    for (size_t start = 0; start < n; start += chunk) {
        const size_t count = chunk_at(start, n);
        const I* const x = static_cast<const I*>(items) + start;
        for (size_t i = 0; i < count; ++i) {
            all |= x[i];
            // The shift gives 0 or -1, so -128 counts as 127 and fits 8 bits, while -129 counts as
            // 128 and needs 16.
            magnitudes |= x[i] ^ (x[i] >> (sizeof(I) * 8 - 1));
        }
        const unsigned code = code_of(std::uint32_t(std::int32_t(all)), magnitudes);
        // Bits are only added, so the code can't sink again; once it is T, the remaining items
        // can't change the answer. No items at all give 1.
        if (code == T) return T;
    }
    return code_of(std::uint32_t(std::int32_t(all)), magnitudes);
}

unsigned narrowest_float(const void* items, size_t n) {
    std::int32_t all = 0, magnitudes = 0;
    const double* const x = static_cast<const double*>(items);
    for (size_t start = 0; start < n; start += chunk) {
        const size_t end = start + chunk_at(start, n);
        __m128i some = _mm_setzero_si128(), sizes = some;
        __m128d same = _mm_castsi128_pd(_mm_set1_epi32(-1));
        for (size_t i = start; i < end; i += 2) {
            // An odd last item comes with a 0 beside it, which passes the test and adds no bits.
            const __m128d v = i + 1 < end ? _mm_loadu_pd(x + i) : _mm_load_sd(x + i);
            const __m128i whole = _mm_cvtpd_epi32(v);
            // A NaN or a number too large for 32 bits is converted to -2^31, which then differs
            // from it, as 2 differs from 1.5. ¯0 equals 0 and passes.
            same = _mm_and_pd(same, _mm_cmpeq_pd(_mm_cvtepi32_pd(whole), v));
            some = _mm_or_si128(some, whole);
            sizes = _mm_or_si128(sizes, _mm_xor_si128(whole, _mm_srai_epi32(whole, 31)));
        }
        if (_mm_movemask_pd(same) != 3) return 5;
        // The conversion leaves its two integers in the low half, so two extracts are enough.
        all |= _mm_cvtsi128_si32(some) | _mm_extract_epi32(some, 1);
        magnitudes |= _mm_cvtsi128_si32(sizes) | _mm_extract_epi32(sizes, 1);
    }
    return code_of(all, magnitudes);
}

template <class C> unsigned narrowest_character(const void* items, size_t n) {
    C all = 0;
    for (size_t start = 0; start < n; start += chunk) {
        const size_t count = chunk_at(start, n);
        const C* const x = static_cast<const C*>(items) + start;
        for (size_t i = 0; i < count; ++i) all |= x[i];
        // Once a bit in the upper half of C is set, nothing narrower will do: for 16 bits 0x41 |
        // 0x3B1 is 0x3F1, and the answer is 8. No characters at all give 7.
        if (all >> (sizeof(C) * 4)) break;
    }
    if (all < 0x100) return 7;
    return all < 0x10000 ? 8 : 9;
}

// Codes of numbers start at 2, so a code less 2 is the index on both sides.
template <unsigned Form, unsigned L> constexpr void divide_row(other_rows& rows) {
    rows.divide[Form][L - 2][0] = divide_kernel_of<Form, L, 2>;
    rows.divide[Form][L - 2][1] = divide_kernel_of<Form, L, 3>;
    rows.divide[Form][L - 2][2] = divide_kernel_of<Form, L, 4>;
    rows.divide[Form][L - 2][3] = divide_kernel_of<Form, L, 5>;
}
template <unsigned Form> constexpr void divide_rows(other_rows& rows) {
    divide_row<Form, 2>(rows);
    divide_row<Form, 3>(rows);
    divide_row<Form, 4>(rows);
    divide_row<Form, 5>(rows);
}

constexpr other_rows make_rows() {
    // bool_not has no entry for floats, as it tests the bits of integers. The null in
    // narrowest_type has no kernel behind it and must not be called. divide and bool_pair start
    // out empty and are filled below.
    other_rows rows{
        .divide = {},
        .bool_or_zero = {bool_or<0, 2>, bool_or<0, 3>, bool_or<0, 4>, bool_or<0, 5>},
        .bool_or_one = {bool_or<1, 2>, bool_or<1, 3>, bool_or<1, 4>, bool_or<1, 5>},
        .bool_pair = {},
        .bool_select = {bool_select<std::uint8_t>, bool_select<std::uint16_t>, bool_select<std::uint32_t>,
                        bool_select<std::uint64_t>},
        .magnitude = {magnitude<2>, magnitude<3>, magnitude<4>, magnitude<5>},
        .direction = {direction<2>, direction<3>, direction<4>, direction<5>},
        .positive = {positive<2>, positive<3>, positive<4>, positive<5>},
        .bool_not = {bool_not<2>, bool_not<3>, bool_not<4>},
        .narrowest_type = {narrowest_integer<2>, narrowest_integer<3>, narrowest_integer<4>, narrowest_float, nullptr,
                           narrowest_character<std::uint16_t>, narrowest_character<std::uint32_t>},
    };
    bool_pairs(rows, std::make_index_sequence<16>());
    divide_rows<divide_arrays>(rows);
    divide_rows<divide_single_left>(rows);
    divide_rows<divide_single_right>(rows);
    return rows;
}

} // namespace

extern const other_rows others;
// constinit demands that the rows are computed during compilation, so they are there before
// constructors of static objects run.
constinit const other_rows others = make_rows();

} // namespace zalvor::kernels::KERNEL_SET
