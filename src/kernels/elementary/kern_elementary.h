// What the elementary functions share. They are computed a register of items at a time, and a few items are left to the
// library. The steps of an item don't depend on its neighbours or on the register's width, and products are joined with
// sums only where both ways are exact: so one item alone and a million of them, on any processor, give the same digits.
#pragma once

#include "kernels/kern_loops.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

constexpr size_t lanes = vector_bytes / sizeof(double);
using doubles = vector_of<double>;
using words = vector_of<std::uint64_t>;

constexpr unsigned fraction_bits = 52, exponent_bias = 1023;
constexpr double round_to_whole = 0x1.8p52; // added to a number, leaves its whole part in the low bits
constexpr std::uint64_t sign_bit = std::uint64_t(1) << 63;

template <class To, class From> constexpr To same_bits(From x) { return __builtin_bit_cast(To, x); }
inline doubles all(double x) { return x - doubles{}; } // x + 0 would lose the sign of -0.0
inline doubles size_of(doubles x) { return doubles(words(x) & ~sign_bit); }
inline doubles power_of_two(words exponent) { return doubles((exponent + exponent_bias) << fraction_bits); }

#if defined(__AVX512F__)
inline doubles square_root(doubles x) { return _mm512_sqrt_pd(x); }
#elif defined(__AVX2__)
inline doubles square_root(doubles x) { return _mm256_sqrt_pd(x); }
#else
inline doubles square_root(doubles x) { return _mm_sqrt_pd(x); }
#endif

// What a product lost when it was rounded; exact as long as that is a float.
inline doubles lost_of_product(doubles a, doubles b, doubles product) {
#ifdef __AVX512F__
    return _mm512_fmsub_pd(a, b, product);
#else
    constexpr std::uint64_t high_half = ~std::uint64_t(0) << 27; // 26 bits of the fraction, whose products are exact
    const doubles ah = doubles(words(a) & high_half), al = a - ah, bh = doubles(words(b) & high_half), bl = b - bh;
    return ((ah * bh - product) + ah * bl + al * bh) + al * bl;
#endif
}

// c less a×b for those whose product is a float.
inline doubles less_exact_product(doubles c, doubles a, doubles b) {
#ifdef __AVX512F__
    return _mm512_fnmadd_pd(a, b, c);
#else
    return c - a * b;
#endif
}

// a×b less 1 for those whose result is a float.
inline doubles exact_product_less_one(doubles a, doubles b) {
#ifdef __AVX512F__
    return _mm512_fmsub_pd(a, b, all(1));
#else
    const doubles product = a * b;
    return (product - 1) + lost_of_product(a, b, product);
#endif
}

struct alignas(16) float_pair {
    double first, second;
};

// The entries of a table, by indices that may have other bits above those that count.
template <unsigned Size>
inline void look_up(const float_pair (&table)[Size], words indices, doubles& first, doubles& second) {
    static_assert((Size & (Size - 1)) == 0);
    std::uint64_t index[lanes];
    store_vector(index, indices & (Size - 1));
    const auto pair = [&](size_t lane) { return _mm_load_pd(&table[index[lane]].first); };
#if defined(__AVX512F__)
    const auto four = [&](size_t lane) { // every other lane of a half
        const __m512d two = _mm512_insertf64x2(_mm512_castpd128_pd512(pair(lane)), pair(lane + 2), 1);
        return _mm512_insertf64x4(two, _mm256_set_m128d(pair(lane + 6), pair(lane + 4)), 1);
    };
    const __m512d even = four(0), odd = four(1);
    first = _mm512_unpacklo_pd(even, odd);
    second = _mm512_unpackhi_pd(even, odd);
#elif defined(__AVX2__)
    const __m256d even = _mm256_set_m128d(pair(2), pair(0)), odd = _mm256_set_m128d(pair(3), pair(1));
    first = _mm256_unpacklo_pd(even, odd);
    second = _mm256_unpackhi_pd(even, odd);
#else
    first = _mm_unpacklo_pd(pair(0), pair(1));
    second = _mm_unpackhi_pd(pair(0), pair(1));
#endif
}

inline doubles load_lanes(array_of<double> a, size_t start) { return load_vector(a.items + start); }
inline doubles load_lanes(repeated<double> a, size_t) { return all(a.value); }

// The last items, which don't fill a register: copies of the first of them stand in the other lanes. Any other number
// might raise doubts that the items don't.
inline doubles load_rest(array_of<double> a, size_t start, size_t count) {
    doubles v = all(a.items[start]);
    __builtin_memcpy(&v, a.items + start, count * sizeof(double));
    return v;
}
inline doubles load_rest(repeated<double> a, size_t, size_t) { return all(a.value); }

template <class Library, class... Registers>
[[gnu::noinline, gnu::cold]] doubles mended(doubles result, words doubts, Library library, Registers... registers) {
    for (unsigned left = sign_bits(doubles(doubts)); left != 0; left &= left - 1) {
        const unsigned lane = __builtin_ctz(left);
        result[lane] = library(registers[lane]...);
    }
    return result;
}

// Calls kernel(doubts, registers...) for all items, and library(items...) for the lanes whose `doubts` have a sign.
template <class Kernel, class Library, class... Operand>
[[gnu::always_inline]] inline void each_register(double* out, size_t n, Kernel kernel, Library library,
                                                 Operand... operands) {
    const auto run = [=](auto... registers) __attribute__((always_inline)) {
        words doubts{};
        const doubles result = kernel(doubts, registers...);
        if (sign_bits(doubles(doubts)) != 0) [[unlikely]]
            return mended(result, doubts, library, registers...);
        return result;
    };
    size_t start = 0;
    for (; start + lanes <= n; start += lanes) store_vector(out + start, run(load_lanes(operands, start)...));
    if (start == n) return;
    const doubles rest = run(load_rest(operands, start, n - start)...);
    __builtin_memcpy(out + start, &rest, (n - start) * sizeof(double));
}

constexpr std::uint64_t root_half = 0x3fe6a09e00000000; // about √½
constexpr double least_normal = __DBL_MIN__, largest = __DBL_MAX__;

// x as 2*exponent times a number from √½ to √2.
struct split_number {
    doubles exponent, scaled;
    words place; // of the scaled number between its bounds, in the bits of the fraction
};
inline split_number split(doubles x, words& doubts) {
    constexpr std::uint64_t exponent_bits = std::uint64_t(0xFFF) << fraction_bits, one = std::uint64_t(1);
    constexpr std::uint64_t bias = one << 10, float_2_52 = 0x4330000000000000; // a float whose last bit is worth 1
    doubts |= (words(x) - same_bits<std::uint64_t>(least_normal)) | (same_bits<std::uint64_t>(largest) - words(x));
    const words moved = words(x) - root_half + (bias << fraction_bits);
    const doubles exponent = doubles(moved >> fraction_bits | float_2_52) - (0x1p52 + bias);
    return {exponent, doubles(words(x) - (moved & exponent_bits) + (bias << fraction_bits)), moved};
}

// Calls kernel and library for pairs of items. False when a result of the library is not finite; the kernel leaves all
// such to it.
template <class Kernel, class Library>
[[gnu::always_inline]] inline bool each_pair(double* out, const double* left, const double* right, size_t n,
                                             repeats single, Kernel kernel, Library library) {
    bool finite = true;
    const auto watched = [&finite, library](double a, double b) {
        const double r = library(a, b);
        finite &= __builtin_fabs(r) <= largest;
        return r;
    };
    const array_of<double> lefts{left}, rights{right};
    if (single == repeats::left)
        each_register(out, n, kernel, watched, repeated<double>{*left}, rights);
    else if (single == repeats::right)
        each_register(out, n, kernel, watched, lefts, repeated<double>{*right});
    else
        each_register(out, n, kernel, watched, lefts, rights);
    return finite;
}

// 2*i÷Steps is value×1+rest. The bits of i are taken out of the value beforehand, as they come in with the exponent.
template <unsigned Bits> struct power_table {
    static constexpr unsigned steps = 1 << Bits;
    float_pair entry[steps];

    power_table() {
        for (unsigned i = 0; i < steps; ++i) {
            const long double exact = __builtin_exp2l(static_cast<long double>(i) / steps);
            const double value = double(exact);
            entry[i] = {
                same_bits<double>(same_bits<std::uint64_t>(value) - (std::uint64_t(i) << (fraction_bits - Bits))),
                double((exact - value) / value)};
        }
    }
    // For whole numbers of steps in the low bits.
    void look_up(words whole, doubles& value, doubles& rest) const {
        KERNEL_SET::look_up(entry, whole, value, rest);
        value = doubles(words(value) + (whole << (fraction_bits - Bits)));
    }
};

// A sum whose first part is by far the greater.
struct two_parts {
    doubles first, second;
    doubles sum() const { return first + second; }
    two_parts normal() const { return {sum(), first - sum() + second}; }
};
inline two_parts quotient_of(two_parts above, two_parts below) {
    const doubles reciprocal = 1 / below.first, quotient = above.first * reciprocal, product = quotient * below.first;
    const doubles rest = above.first - product - lost_of_product(quotient, below.first, product) + above.second;
    return {quotient, (rest - quotient * below.second) * reciprocal};
}

// ⍟x, or ⍟x+lost, where `lost` is what x lost when it was rounded. With s←f÷2+f and h←(f*2)÷2, ⍟1+f is (f-h)+s×h+t,
// where t is a series in s*2.
inline doubles natural(words& doubts, doubles x, auto... lost) {
    constexpr double ln2_high = 0x1.62e42feep-1, ln2_low = 0x1.a39ef35793c76p-33; // products of the first are exact
    constexpr double l2 = 0x1.5555555555558p-1, l4 = 0x1.999999999531cp-2, l6 = 0x1.2492492defb07p-2,
                     l8 = 0x1.c71c62e541c4ep-3, l10 = 0x1.7462b50a97c71p-3, l12 = 0x1.39fe4eb5b695bp-3,
                     l14 = 0x1.2b5949cfe9c52p-3;
    const split_number n = split(x, doubts);
    const doubles f = n.scaled - 1, s = f / (2 + f), half_square = 0.5 * f * f;
    const doubles s2 = s * s, s4 = s2 * s2;
    const doubles series = s2 * (l2 + s4 * (l6 + s4 * (l10 + s4 * l14))) + s4 * (l4 + s4 * (l8 + s4 * l12));
    const doubles whole = n.exponent * ln2_high, part = f - half_square, high = whole + part;
    doubles low =
        (f - part - half_square) + (whole - high + part) + (s * (half_square + series) + n.exponent * ln2_low);
    if constexpr (sizeof...(lost) != 0) low += (lost + ...) / x;
    return high + low;
}

} // namespace
} // namespace zalvor::kernels::KERNEL_SET
