// What the loops over booleans share: runs of bits read, picked apart and written.
#pragma once

#include "kernels/kern_loops.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

using std::uint64_t;

// Bits are read and written in whole words of the array, the first one the most significant.
inline uint64_t word_at(const byte* bits, size_t index) {
    uint64_t w;
    __builtin_memcpy(&w, bits + 8 * index, 8);
    return __builtin_bswap64(w);
}
inline void put_word(byte* bits, size_t index, uint64_t w) {
    w = __builtin_bswap64(w);
    __builtin_memcpy(bits + 8 * index, &w, 8);
}

// At most 64 bits from a place on, the first one at the top; what follows them is anything.
inline uint64_t bits_from(const byte* bits, size_t at, size_t n) {
    const unsigned shift = at & 63;
    uint64_t w = word_at(bits, at >> 6) << shift;
    if (shift + n > 64) w |= word_at(bits, (at >> 6) + 1) >> (64 - shift);
    return w;
}
constexpr uint64_t top_bits(size_t n) { return n == 0 ? 0 : ~uint64_t(0) << (64 - n); }

// Writes 1 to 64 bits, given at the top of a word, between the bits that are there.
inline void put_bits(byte* out, size_t at, uint64_t bits, size_t n) {
    const unsigned shift = at & 63;
    const uint64_t mask = top_bits(n);
    bits &= mask;
    put_word(out, at >> 6, (word_at(out, at >> 6) & ~(mask >> shift)) | bits >> shift);
    if (shift + n > 64)
        put_word(out, (at >> 6) + 1, (word_at(out, (at >> 6) + 1) & ~(mask << (64 - shift))) | bits << (64 - shift));
}

// Writes runs of bits one behind the other.
struct bit_writer {
    byte* out;
    size_t index;  // of the word being filled
    unsigned used; // bits in it
    uint64_t pending;

    bit_writer(byte* to, size_t at) : out(to), index(at >> 6), used(at & 63), pending(0) {
        if (used != 0) pending = word_at(out, index) & top_bits(used);
    }
    void put(uint64_t bits, size_t n) { // up to 64, at the top of a word that holds nothing else
        pending |= bits >> used;
        if (used + n < 64) {
            used += n;
            return;
        }
        put_word(out, index++, pending);
        pending = used == 0 ? 0 : bits << (64 - used);
        used = used + n - 64;
    }
    void finish() {
        if (used != 0) put_word(out, index, pending | (word_at(out, index) & ~top_bits(used)));
    }
};

// One bit in each of the first rows of a word: the one in this column.
inline uint64_t column_mask(size_t column, size_t n, size_t rows) {
    uint64_t mask = 0;
    for (size_t row = 0; row < rows; ++row) mask |= top_bits(1) >> (row * n + column);
    return mask;
}

// The same for `count` columns from that one on.
inline uint64_t columns_mask(size_t column, size_t count, size_t n, size_t rows) {
    return column_mask(column + count - 1, n, rows) * (~uint64_t(0) >> (64 - count));
}

// For each mask of eight items the places of the ones, in order.
struct order_table {
    uint64_t places[256];
    constexpr order_table() : places() {
        for (unsigned mask = 0; mask < 256; ++mask)
            for (unsigned i = 0, n = 0; i < 8; ++i)
                if (mask >> (7 - i) & 1) places[mask] |= uint64_t(i) << 8 * n++;
    }
};
constexpr order_table order;

inline uint64_t extract(uint64_t bits, uint64_t mask) { // the chosen bits, at the bottom
#ifdef __BMI2__
    return _pext_u64(bits, mask);
#else
    uint64_t r = 0;
    for (; mask != 0; mask &= ~(uint64_t(1) << 63 >> __builtin_clzll(mask)))
        r = r << 1 | (bits >> (63 - __builtin_clzll(mask)) & 1);
    return r;
#endif
}

inline uint64_t deposit(uint64_t bits, uint64_t mask) { // the other way round
#ifdef __BMI2__
    return _pdep_u64(bits, mask);
#else
    uint64_t r = 0;
    for (; mask != 0; mask &= mask - 1, bits >>= 1) r |= mask & -mask & -(bits & 1);
    return r;
#endif
}

} // namespace
} // namespace zalvor::kernels::KERNEL_SET
