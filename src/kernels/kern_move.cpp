// Items that change places: reversed, picked by a mask, transposed. These are the kernels of `move_rows` in
// kern_table.h, which tells what each does.
#include "kernels/kern_bits.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

// Result and items must not overlap: ivdep lets the compiler disregard such dependences, and the
// front of the result would overwrite items still to be read.
template <class Unit> void reverse(void* out, const void* items, size_t n) {
    Unit* const r = static_cast<Unit*>(out);
    const Unit* const x = static_cast<const Unit*>(items);
#pragma GCC ivdep
    for (size_t i = 0; i < n; ++i) r[i] = x[n - 1 - i];
}

inline uint64_t mirrored(uint64_t w) { return __builtin_bswap64(mirror_each_byte(w)); }

void reverse_bits(byte* out, const byte* bits, size_t first, size_t n) {
    bit_writer to(out, first);
    // Words are taken from the end of the source: with n = 70 first bits 6 to 69, counted from
    // first, then bits 0 to 5. Mirroring leaves those six at the bottom of the word; the shift by
    // 58 brings them to the top and drops the rest.
    while (n != 0) {
        const size_t count = n < 64 ? n : 64;
        n -= count;
        to.put(mirrored(bits_from(bits, first + n, count)) << (64 - count) % 64, count);
    }
    to.finish();
}

// Eight items at once; the ones that are kept move to the front. All eight places are written.
inline void pick_eight(std::uint8_t* out, const std::uint8_t* x, unsigned mask) {
    const __m128i places = _mm_loadl_epi64(reinterpret_cast<const __m128i*>(order.places + mask));
    const __m128i items = _mm_loadl_epi64(reinterpret_cast<const __m128i*>(x));
    _mm_storel_epi64(reinterpret_cast<__m128i*>(out), _mm_shuffle_epi8(items, places));
}
inline void pick_eight(std::uint16_t* out, const std::uint16_t* x, unsigned mask) {
    const __m128i places = _mm_loadl_epi64(reinterpret_cast<const __m128i*>(order.places + mask));
    // Place p becomes the two byte numbers 2p and 2p+1: for 3, 0x0606 + 0x0100 is 0x0706, in
    // memory the bytes 6 and 7.
    const __m128i pairs =
        _mm_add_epi16(_mm_mullo_epi16(_mm_cvtepu8_epi16(places), _mm_set1_epi16(0x0202)), _mm_set1_epi16(0x0100));
    const __m128i items = _mm_loadu_si128(reinterpret_cast<const __m128i*>(x));
    _mm_storeu_si128(reinterpret_cast<__m128i*>(out), _mm_shuffle_epi8(items, pairs));
}
#ifdef __AVX2__
inline void pick_eight(std::uint32_t* out, const std::uint32_t* x, unsigned mask) {
    const __m128i places = _mm_loadl_epi64(reinterpret_cast<const __m128i*>(order.places + mask));
    const __m256i items = _mm256_loadu_si256(reinterpret_cast<const __m256i*>(x));
    _mm256_storeu_si256(reinterpret_cast<__m256i*>(out),
                        _mm256_permutevar8x32_epi32(items, _mm256_cvtepu8_epi32(places)));
}
// The four mask bits move up by 4, where the table expects the first items. Each place p becomes
// the 32-bit places 2p and 2p+1, since the permutation moves units of 32 bits.
inline void pick_four(uint64_t* out, const uint64_t* x, unsigned mask) {
    const __m128i places = _mm_loadl_epi64(reinterpret_cast<const __m128i*>(order.places + (mask << 4)));
    const __m256i low = _mm256_slli_epi64(_mm256_cvtepu8_epi64(places), 1);
    const __m256i halves = _mm256_or_si256(low, _mm256_slli_epi64(_mm256_add_epi64(low, _mm256_set1_epi64x(1)), 32));
    const __m256i items = _mm256_loadu_si256(reinterpret_cast<const __m256i*>(x));
    _mm256_storeu_si256(reinterpret_cast<__m256i*>(out), _mm256_permutevar8x32_epi32(items, halves));
}
// The second four start right after those kept of the first, over the surplus that pick_four wrote
// there. So at most eight places from out on are touched.
inline void pick_eight(uint64_t* out, const uint64_t* x, unsigned mask) {
    pick_four(out, x, mask >> 4);
    pick_four(out + __builtin_popcount(mask >> 4), x + 4, mask & 15);
}
#endif
// Each item is written, but out moves on only past a kept one, so the next item replaces one that
// isn't. With mask 0xA0 items 0 and 2 end in places 0 and 1, and item 7 is left in place 2.
template <class Unit> inline void pick_eight(Unit* out, const Unit* x, unsigned mask) {
    for (unsigned i = 0; i < 8; ++i) {
        *out = x[i];
        out += mask >> (7 - i) & 1;
    }
}

// kept must be the number of ones among the first n mask bits: the last loop ends by it alone and
// doesn't look at n. The first loop runs only while more than eight places are left, so that what
// pick_eight writes stays inside the result.
template <class Unit> void compress(void* out, const void* items, const byte* mask, size_t n, size_t kept) {
    Unit* r = static_cast<Unit*>(out);
    Unit* const end = r + kept;
    const Unit* const x = static_cast<const Unit*>(items);
    size_t i = 0;
    for (; i + 8 <= n && end - r > 8; i += 8) { // a place more than it keeps may be written
        const unsigned m = mask[i / 8];
        pick_eight(r, x + i, m);
        r += __builtin_popcount(m);
    }
    for (; r != end; ++i)
        if (mask[i / 8] >> (7 - i % 8) & 1) *r++ = x[i];
}

void compress_bits(byte* out, size_t out_at, const byte* bits, size_t at, const byte* mask, size_t n) {
    bit_writer to(out, out_at);
    for (size_t i = 0; i < n; i += 64) {
        const size_t count = n - i < 64 ? n - i : 64;
        const uint64_t chosen = word_at(mask, i / 64) & top_bits(count);
        const size_t kept = __builtin_popcountll(chosen);
        // With 3 ones the gathered bits go up by 61, to the top of the word. Without ones the
        // shift would be by 64, which C++ leaves undefined.
        if (kept != 0) to.put(extract(bits_from(bits, at + i, count), chosen) << (64 - kept), kept);
    }
    to.finish();
}

// left_n + right_n must not be 0, since it divides 64. A step of 0 repeats a side's first row. For
// short rows another step must equal the side's row length, as the bits of several rows are read
// in one piece.
void interleave_bits(byte* out, const byte* left, size_t left_n, size_t left_step, const byte* right, size_t right_n,
                     size_t right_step, size_t rows) {
    bit_writer to(out, 0);
    const auto copy = [&to](const byte* bits, size_t at, size_t n) {
        for (; n > 64; n -= 64, at += 64) to.put(bits_from(bits, at, 64), 64);
        to.put(bits_from(bits, at, n) & top_bits(n), n);
    };
    size_t i = 0;
    // Short rows: as many as fit into a word are put together at once. A side whose step is 0 has one row for all.
    if (const size_t n = left_n + right_n, together = 64 / n; together > 1 && rows > together) {
        const auto spread = [=](const byte* bits, size_t column, size_t count, size_t step) { // rows from one on
            const uint64_t places = columns_mask(column, count, n, together);
            // One bit per row, at the side's last column, times the side's only row puts a copy of
            // it into each row of the word. The copies don't meet, so nothing carries.
            const uint64_t same = column_mask(column + count - 1, n, together) * (word_at(bits, 0) >> (64 - count));
            const size_t size = together * count;
            return [=](size_t row) {
                return step == 0 ? same : deposit(bits_from(bits, row * step, size) >> (64 - size), places);
            };
        };
        const auto lefts = spread(left, 0, left_n, left_step), rights = spread(right, left_n, right_n, right_step);
        // With 2 and 3 bits a row, 12 rows make 60 bits for one put; rows left over go through
        // copy.
        for (; i + together <= rows; i += together) to.put(lefts(i) | rights(i), together * n);
    }
    for (; i < rows; ++i) {
        copy(left, i * left_step, left_n);
        copy(right, i * right_step, right_n);
    }
    to.finish();
}

template <class T> void count_up(void* out, std::int64_t first, size_t n) {
    T* const r = static_cast<T*>(out);
    for (size_t start = 0; start < n; start += chunk) { // within a chunk the counter is as narrow as the items
        // The sum may wrap and still be right if the wanted number fits T: for 8 bits with base
        // -128 and i = 200, T(i) is -56, the sum -184, and its low byte 72.
        const T base = T(first + std::int64_t(start));
        const size_t count = chunk_at(start, n);
        for (std::int32_t i = 0; i < std::int32_t(count); ++i) r[start + i] = T(base + T(i));
    }
}

// Sixteen indices at a time meet a table that fits one register.
template <class Body> void each_sixteen(const std::int8_t* indices, size_t n, Body body) {
    for (size_t i = 0; i + 16 <= n; i += 16) body(i, _mm_loadu_si128(reinterpret_cast<const __m128i*>(indices + i)));
}

// All 16 bytes of the table are read, however few are in use. Indices must lie in 0 to 15: for a
// negative one the shuffle gives 0, while the last loop would read before the table.
void gather_bytes(void* out, const std::int8_t* indices, const byte* table, size_t n) {
    byte* const r = static_cast<byte*>(out);
    const __m128i items = _mm_loadu_si128(reinterpret_cast<const __m128i*>(table));
    each_sixteen(indices, n, [=](size_t i, __m128i index) {
        _mm_storeu_si128(reinterpret_cast<__m128i*>(r + i), _mm_shuffle_epi8(items, index));
    });
    for (size_t i = n & ~size_t(15); i < n; ++i) r[i] = table[indices[i]];
}

void gather_pairs(void* out, const std::int8_t* indices, const byte* table, size_t n) {
    byte* const r = static_cast<byte*>(out);
    const __m128i items = _mm_loadu_si128(reinterpret_cast<const __m128i*>(table));
    each_sixteen(indices, n, [=](size_t i, __m128i index) {
        // Index 3 takes the bytes 6 and 7, and interleaving puts these two numbers side by side.
        // Only indices 0 to 7 stay within the 16 bytes.
        const __m128i low = _mm_add_epi8(index, index), high = _mm_add_epi8(low, _mm_set1_epi8(1));
        __m128i* const to = reinterpret_cast<__m128i*>(r + 2 * i);
        _mm_storeu_si128(to, _mm_shuffle_epi8(items, _mm_unpacklo_epi8(low, high)));
        _mm_storeu_si128(to + 1, _mm_shuffle_epi8(items, _mm_unpackhi_epi8(low, high)));
    });
    for (size_t i = n & ~size_t(15); i < n; ++i) __builtin_memcpy(r + 2 * i, table + 2 * indices[i], 2);
}

void gather_bits(void* out, const std::int8_t* indices, const byte* table, size_t n) {
    const __m128i items = _mm_loadu_si128(reinterpret_cast<const __m128i*>(table));
    const __m128i single = _mm_set1_epi64x(0x0102040810204080);
    alignas(32) byte masks[chunk];
    for (size_t start = 0; start < n; start += chunk) {
        const size_t count = chunk_at(start, n);
        const std::int8_t* const x = indices + start;
        each_sixteen(x, count, [&](size_t i, __m128i index) {
            // Index 21 means byte 2 and there bit 5 from the top, 0x04. The shift works on units
            // of 16 bits, so the 15 also clears what comes in from the neighbouring byte.
            const __m128i bytes = _mm_and_si128(_mm_srli_epi16(index, 3), _mm_set1_epi8(15));
            const __m128i bit = _mm_shuffle_epi8(single, _mm_and_si128(index, _mm_set1_epi8(7)));
            const __m128i chosen = _mm_and_si128(_mm_shuffle_epi8(items, bytes), bit);
            _mm_store_si128(reinterpret_cast<__m128i*>(masks + i), _mm_cmpeq_epi8(chosen, bit));
        });
        for (size_t i = count & ~size_t(15); i < count; ++i) masks[i] = table[x[i] >> 3] << (x[i] & 7) & 0x80 ? 255 : 0;
        pack_bits(static_cast<byte*>(out) + start / 8, masks, count);
    }
}

// The matrix of 64 words of 64 bits, its first column at the top of each word.
void transpose_block(uint64_t (&m)[64]) {
    uint64_t mask = 0x00000000FFFFFFFF;
    // Each round swaps the upper right quarter of each square with the lower left one, for squares
    // of 64 down to 2. half is halved before the mask changes: 0x00000000FFFFFFFF then becomes
    // 0x0000FFFF0000FFFF.
    for (unsigned half = 32; half != 0; half /= 2, mask ^= mask << half)
        for (unsigned i = 0; i < 64; i += 2 * half)
            for (unsigned k = i; k < i + half; ++k) {
                const uint64_t t = (m[k] ^ m[k + half] >> half) & mask;
                m[k] ^= t;
                m[k + half] ^= t << half;
            }
}

void transpose_bits(byte* out, size_t out_at, size_t out_step, const byte* bits, size_t at, size_t step, size_t rows,
                    size_t columns) {
    uint64_t block[64];
    for (size_t j = 0; j < columns; j += 64) {
        const size_t width = columns - j < 64 ? columns - j : 64;
        for (size_t i = 0; i < rows; i += 64) {
            const size_t height = rows - i < 64 ? rows - i : 64;
            for (size_t k = 0; k < height; ++k) block[k] = bits_from(bits, at + (i + k) * step + j, width);
            // The transposition reads all 64 words, so a short block is filled up. Bits beyond
            // width end in words that aren't written.
            for (size_t k = height; k < 64; ++k) block[k] = 0;
            transpose_block(block);
            for (size_t k = 0; k < width; ++k) put_bits(out, out_at + (j + k) * out_step + i, block[k], height);
        }
    }
}

} // namespace

extern const move_rows move;
constinit const move_rows move = {
    .reverse = {reverse<std::uint8_t>, reverse<std::uint16_t>, reverse<std::uint32_t>, reverse<uint64_t>,
                reverse<sixteen_bytes>},
    .reverse_bits = reverse_bits,
    .compress = {compress<std::uint8_t>, compress<std::uint16_t>, compress<std::uint32_t>, compress<uint64_t>,
                 compress<sixteen_bytes>},
    .compress_bits = compress_bits,
    .interleave_bits = interleave_bits,
    .transpose_bits = transpose_bits,
    .gather_short = {gather_bits, gather_bytes, gather_pairs},
    .count_up = {count_up<std::int8_t>, count_up<std::int16_t>, count_up<std::int32_t>, count_up<double>},
};

} // namespace zalvor::kernels::KERNEL_SET
