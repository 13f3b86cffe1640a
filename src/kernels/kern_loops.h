// What the loops share: operands as something indexed, booleans turned into bytes and back.
#pragma once

#include "kernels/kern_set.h"
#include "kernels/kern_table.h"

#include <immintrin.h>
#include <type_traits>
#include <utility>

namespace zalvor::kernels::KERNEL_SET {
namespace {

using byte = std::uint8_t;
using std::size_t;

// Loops run over chunks that stay in the first-level cache: between two of them a failed test ends the work, and
// booleans pass through a buffer of bytes.
constexpr size_t chunk = 2048;
constexpr size_t chunk_at(size_t start, size_t n, size_t size = chunk) { return n - start < size ? n - start : size; }

// Element types by their codes, as memory/pocket.h numbers them.
template <unsigned Code> struct item_of;
template <> struct item_of<2> {
    using type = std::int8_t;
};
template <> struct item_of<3> {
    using type = std::int16_t;
};
template <> struct item_of<4> {
    using type = std::int32_t;
};
template <> struct item_of<5> {
    using type = double;
};
template <unsigned Code> using item = typename item_of<Code>::type;

struct sixteen_bytes {
    uint64_t low, high;
};

// What a loop gathers about items is as wide as they are: then it needs no conversion.
template <class T> using flag_beside = std::conditional_t<std::is_floating_point_v<T>, std::int64_t, T>;

// As many items as a register holds, with the operators of C++ working on all of them.
#if defined(__AVX512F__)
constexpr size_t vector_bytes = 64;
#elif defined(__AVX2__)
constexpr size_t vector_bytes = 32;
#else
constexpr size_t vector_bytes = 16;
#endif
template <class T, size_t Bytes> struct vector_type {
    using type [[gnu::vector_size(Bytes)]] = T;
};
template <class T, size_t Bytes = vector_bytes> using vector_of = typename vector_type<T, Bytes>::type;

template <class T> inline vector_of<T> load_vector(const T* items) {
    vector_of<T> v;
    __builtin_memcpy(&v, items, sizeof v);
    return v;
}
template <class Vector> inline void store_vector(void* out, Vector v) { __builtin_memcpy(out, &v, sizeof v); }

#if defined(__AVX512F__)
inline unsigned sign_bits(vector_of<double> v) { return _mm512_movepi64_mask(__m512i(v)); }
#elif defined(__AVX2__)
inline unsigned sign_bits(vector_of<double> v) { return unsigned(_mm256_movemask_pd(v)); }
#else
inline unsigned sign_bits(vector_of<double> v) { return unsigned(_mm_movemask_pd(v)); }
#endif

// Lane i of the result is lane From::of(i) of a, or beyond its lanes of b.
template <class From, class Vector, size_t... Lane>
inline Vector shuffled(Vector a, Vector b, std::index_sequence<Lane...>) {
    return __builtin_shufflevector(a, b, From::of(Lane)...);
}
template <class From, class Vector> inline Vector shuffled(Vector a, Vector b = Vector()) {
    return shuffled<From>(a, b, std::make_index_sequence<sizeof a / sizeof a[0]>());
}

// The operations of folds and scans, for single items and for vectors.
struct add {
    template <class A> static A apply(A a, A b) { return a + b; }
};
struct subtract {
    template <class A> static A apply(A a, A b) { return a - b; }
};
struct multiply {
    template <class A> static A apply(A a, A b) { return a * b; }
};
struct keep_larger {
    template <class A> static A apply(A a, A b) { return a > b ? a : b; }
};
struct keep_smaller {
    template <class A> static A apply(A a, A b) { return a < b ? a : b; }
};
template <class Op> constexpr bool is_extreme = std::is_same_v<Op, keep_larger> || std::is_same_v<Op, keep_smaller>;

// Eight bits, the first one the most significant, become eight bytes of 0 or 1.
inline void expand_bits(byte* out, const byte* bits, size_t n) {
    size_t i = 0;
#ifdef __AVX2__
    const __m256i pick_four = _mm256_set_epi64x(0x0303030303030303, 0x0202020202020202, 0x0101010101010101, 0);
    const __m256i all_masks = _mm256_set1_epi64x(0x0102040810204080);
    for (; i + 32 <= n; i += 32) {
        int four;
        __builtin_memcpy(&four, bits + i / 8, 4);
        const __m256i spread = _mm256_and_si256(_mm256_shuffle_epi8(_mm256_set1_epi32(four), pick_four), all_masks);
        _mm256_storeu_si256(reinterpret_cast<__m256i*>(out + i), _mm256_min_epu8(spread, _mm256_set1_epi8(1)));
    }
#endif
    const __m128i pick = _mm_set_epi64x(0x0101010101010101, 0);
    const __m128i masks = _mm_set1_epi64x(0x0102040810204080);
    for (; i + 16 <= n; i += 16) {
        std::uint16_t two;
        __builtin_memcpy(&two, bits + i / 8, 2);
        const __m128i spread = _mm_and_si128(_mm_shuffle_epi8(_mm_cvtsi32_si128(two), pick), masks);
        _mm_storeu_si128(reinterpret_cast<__m128i*>(out + i), _mm_min_epu8(spread, _mm_set1_epi8(1)));
    }
    for (; i < n; ++i) out[i] = bits[i / 8] >> (7 - i % 8) & 1;
}

inline std::uint64_t mirror_each_byte(std::uint64_t w) {
    w = (w >> 1 & 0x5555555555555555) | (w & 0x5555555555555555) << 1;
    w = (w >> 2 & 0x3333333333333333) | (w & 0x3333333333333333) << 2;
    return (w >> 4 & 0x0F0F0F0F0F0F0F0F) | (w & 0x0F0F0F0F0F0F0F0F) << 4;
}

// Bytes of 0 or 255 become bits. Whole bytes are written, and masks are read in eights.
inline void pack_bits(byte* out, const byte* masks, size_t n) {
    size_t i = 0;
#ifdef __AVX2__
    const __m256i reverse =
        _mm256_set_epi64x(0x08090A0B0C0D0E0F, 0x0001020304050607, 0x08090A0B0C0D0E0F, 0x0001020304050607);
    for (; i + 32 <= n; i += 32) {
        const __m256i m = _mm256_loadu_si256(reinterpret_cast<const __m256i*>(masks + i));
        const int bits = _mm256_movemask_epi8(_mm256_shuffle_epi8(m, reverse));
        __builtin_memcpy(out + i / 8, &bits, 4);
    }
#else
    const __m128i reverse = _mm_set_epi64x(0x08090A0B0C0D0E0F, 0x0001020304050607);
    for (; i + 16 <= n; i += 16) {
        const __m128i m = _mm_loadu_si128(reinterpret_cast<const __m128i*>(masks + i));
        const std::uint16_t bits = _mm_movemask_epi8(_mm_shuffle_epi8(m, reverse));
        __builtin_memcpy(out + i / 8, &bits, 2);
    }
#endif
    for (; i < n; i += 8) { // each byte keeps the bit that is its own, and a product brings them together
        std::uint64_t eight;
        __builtin_memcpy(&eight, masks + i, 8);
        const unsigned bits = unsigned((eight & 0x0102040810204080) * 0x0101010101010101 >> 56);
        out[i / 8] = byte(n - i < 8 ? bits & 0xFF00 >> (n - i) : bits);
    }
}

// Operands. at() gives what stands from an item on; the rest reads one item in the type of the computation.
template <class T> struct array_of {
    const T* items;
    array_of at(size_t start, size_t) const { return {items + start}; }
    T operator[](size_t i) const { return items[i]; }
};
template <class T> struct repeated {
    T value;
    repeated at(size_t, size_t) const { return *this; }
    T operator[](size_t) const { return value; }
};
struct bits_of {
    const byte* bits;
    byte* buffer; // for a chunk
    array_of<std::int8_t> at(size_t start, size_t n) const {
        expand_bits(buffer, bits + start / 8, n);
        return {reinterpret_cast<const std::int8_t*>(buffer)};
    }
};

// Calls body(operand) with the first operand as an array of the type whose code is given.
template <unsigned Code, class Body> inline auto with_array(const void* items, Body body) {
    if constexpr (Code == 1) {
        alignas(32) byte buffer[chunk];
        return body(bits_of{static_cast<const byte*>(items), buffer});
    } else {
        return body(array_of<item<Code>>{static_cast<const item<Code>*>(items)});
    }
}

} // namespace
} // namespace zalvor::kernels::KERNEL_SET
