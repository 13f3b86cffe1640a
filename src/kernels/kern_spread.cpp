// Items repeated, spread out by a mask, shuffled within short rows, and transposed: the kernels of `spread_rows` in
// kern_table.h, which tells what each does. Most loops write a whole register and then move on by what counts of it, so
// that they need no branch that the data decide.
#include "kernels/kern_bits.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

// Provides one instruction set's kernels for repeating, expanding, listing places, shuffling and
// transposing, all reached through the `spread` table at the end. They keep no state between
// calls, and the caller supplies all the memory. Templates give one kernel per item size, and
// items are only copied, so the size alone matters. The loops that write more than counts do so
// only while the result has space for it, and leave the end to slower, exact loops. Transposing
// goes by tiles where the matrix is large enough for one, and otherwise item by item.
template <class Unit> size_t repeat(void* out, size_t room, const void* items, const std::int32_t* counts, size_t n) {
    constexpr size_t lanes = vector_bytes / sizeof(Unit), at_once = lanes < 4 ? 4 : lanes;
    Unit* const r = static_cast<Unit*>(out);
    size_t made = 0;
    for (size_t i = 0; i < n; ++i) {
        const Unit value = static_cast<const Unit*>(items)[i];
        const size_t end = made + size_t(counts[i]);
        // The last block starts at `end` at the latest, when the count is 0, so it stays within
        // `room`.
        if (end + at_once <= room) [[likely]] {
            // Runs once even for a count of 0, which spares a branch for short counts. With
            // at_once 4 and a count of 3, four items are written.
            do {
                if constexpr (std::is_integral_v<Unit>)
                    for (size_t k = 0; k < at_once; k += lanes) store_vector(r + made + k, value - vector_of<Unit>{});
                else
                    for (size_t k = 0; k < at_once; ++k) r[made + k] = value;
            } while ((made += at_once) < end);
        } else {
            while (made < end) r[made++] = value;
        }
        // Steps back from the surplus: after 3 of 4 written items the next value starts at the
        // fourth.
        made = end;
    }
    return made;
}

// Fills first, for a word of the mask; then the items go to their places.
template <class Unit> void expand(void* out, const void* items, const byte* mask, size_t n, const void* filling) {
    Unit fill;
    __builtin_memcpy(&fill, filling, sizeof fill);
    const Unit* x = static_cast<const Unit*>(items);
    for (size_t start = 0; start < n; start += 64) {
        const size_t count = chunk_at(start, n, 64);
        Unit* const r = static_cast<Unit*>(out) + start;
        for (size_t i = 0; i < count; ++i) r[i] = fill;
        // The first item has the highest bit. Mirroring the bits of each byte and then swapping
        // the bytes reverses the word, so a first byte 10010001 gives bits 0, 3 and 7, which count
        // trailing zeros finds in order. Bits beyond n are cut off first.
        uint64_t places = __builtin_bswap64(mirror_each_byte(word_at(mask, start / 64) & top_bits(count)));
        for (; places != 0; places &= places - 1) r[__builtin_ctzll(places)] = *x++;
    }
}

// Of the mask 10010001 the places 0 3 7, counted from `first`. What follows them is written over by the next ones.
template <class T> inline void put_eight_places(T* out, unsigned mask, std::int32_t first) {
    const __m128i places = _mm_loadl_epi64(reinterpret_cast<const __m128i*>(order.places + mask));
    if constexpr (sizeof(T) == 2) {
        // Eight int16 fill one register of 16 bytes; eight int32 below need 32 bytes, hence one
        // AVX2 register or two stores.
        store_vector(out, _mm_add_epi16(_mm_cvtepu8_epi16(places), _mm_set1_epi16(T(first))));
    } else {
#ifdef __AVX2__
        store_vector(out, _mm256_add_epi32(_mm256_cvtepu8_epi32(places), _mm256_set1_epi32(first)));
#else
        store_vector(out, _mm_add_epi32(_mm_cvtepu8_epi32(places), _mm_set1_epi32(first)));
        store_vector(out + 4, _mm_add_epi32(_mm_cvtepu8_epi32(_mm_srli_si128(places, 4)), _mm_set1_epi32(first)));
#endif
    }
}

// `room` must hold at least as many items as the mask has ones, as the last loop does not test it.
template <class T> void where(void* out, size_t room, const byte* bits, size_t n, std::int32_t first) {
    T *r = static_cast<T*>(out), *const end = r + room;
    size_t i = 0;
    // A word gives at most 64 places, but each byte's step writes 8 items however few count, so
    // this much space must be left.
    for (; i + 64 <= n && end - r >= 64 + 8; i += 64) {
        if (word_at(bits, i / 64) == 0) continue;
#pragma GCC unroll 8
        for (unsigned k = 0; k < 8; ++k) {
            const unsigned mask = bits[i / 8 + k];
            put_eight_places(r, mask, first + std::int32_t(i + 8 * k));
            // With `first` 0, i 64 and k 1, the mask 10010001 writes 72, 75 and 79, and r moves on
            // by 3.
            r += __builtin_popcount(mask);
        }
    }
    // Takes up what is left, be it a part of a word or whole words for which the space became too
    // tight, and writes one item for each 1.
    for (; i < n; i += 64)
        for (uint64_t w = word_at(bits, i / 64) & top_bits(chunk_at(i, n, 64)); w != 0;) {
            const unsigned k = __builtin_clzll(w);
            *r++ = T(first + std::int32_t(i + k));
            w ^= top_bits(1) >> k;
        }
}

void rep_shuffle_rows(byte* out, size_t out_bytes, const byte* source, size_t source_bytes, const std::int8_t* map,
                      const byte* fill, size_t rows) {
    constexpr size_t size = sizeof(__m128i);
    // As many rows as fit on both sides: for 5 source bytes and 3 result bytes, 16 / 5 = 3 rows at
    // once. Neither side may exceed 16 bytes, or this would be 0.
    const size_t together = size / (out_bytes > source_bytes ? out_bytes : source_bytes);
    vector_of<std::int8_t, size> picks{}, fills{};
    for (size_t row = 0, at = 0; row < together; ++row)
        for (size_t j = 0; j < out_bytes; ++j, ++at) {
            // In that case a map of 4 -1 0 gives the picks 4 -1 0, 9 -1 5, 14 -1 10. A negative
            // pick makes the shuffle yield 0, into which the fill is then combined by or.
            picks[at] = std::int8_t(map[j] < 0 ? -1 : map[j] + int(row * source_bytes));
            fills[at] = std::int8_t(map[j] < 0 ? fill[j] : 0);
        }
    // Whole registers are read and written: where 16 rows are left, so are 16 bytes.
    for (; rows >= size; rows -= together, out += together * out_bytes, source += together * source_bytes) {
        const __m128i items = _mm_loadu_si128(reinterpret_cast<const __m128i*>(source));
        store_vector(out, _mm_shuffle_epi8(items, __m128i(picks)) | __m128i(fills));
    }
    for (; rows != 0; --rows, source += source_bytes)
        for (size_t j = 0; j < out_bytes; ++j) *out++ = map[j] < 0 ? fill[j] : source[map[j]];
}

// A tile has as many columns as 16 bytes hold, and as many rows as a register does.
template <class Unit> struct tile {
    static constexpr size_t columns = 16 / sizeof(Unit), rows = vector_bytes / sizeof(Unit);
    using line = vector_of<Unit>;

    // For 4-byte items in 32-byte registers, From 0 picks lanes 0 8 1 9 4 12 5 13, where 8 and up
    // belong to the second line.
    template <size_t From> struct by_turns { // from two lines, within each 16 bytes
        static constexpr size_t of(size_t lane) {
            return lane % 2 * rows + lane / columns * columns + lane % columns / 2 + From;
        }
    };
    // With AVX2 the upper half comes from the row `columns` further down, so that `columns` lines
    // cover twice as many rows.
    static line load(const Unit* x, [[maybe_unused]] size_t step) {
#ifdef __AVX2__
        return line(_mm256_loadu2_m128i(reinterpret_cast<const __m128i*>(x + columns * step),
                                        reinterpret_cast<const __m128i*>(x)));
#else
        return load_vector(x);
#endif
    }
    static void transpose(Unit* out, size_t out_step, const Unit* x, size_t step) {
        constexpr size_t half = columns / 2;
        line lines[columns], mixed[columns];
        for (size_t i = 0; i < columns; ++i) lines[i] = load(x + i * step, step);
#pragma GCC unroll 4
        // Each round interleaves line i with line i + half, and log2(columns) rounds finish the
        // job. Of four rows a b c d, the first line becomes a0 c0 a1 c1, then a0 b0 c0 d0.
        for (size_t round = 1; round < columns; round *= 2) {
            for (size_t i = 0; i < half; ++i) {
                mixed[2 * i] = shuffled<by_turns<0>>(lines[i], lines[i + half]);
                mixed[2 * i + 1] = shuffled<by_turns<half>>(lines[i], lines[i + half]);
            }
            for (size_t i = 0; i < columns; ++i) lines[i] = mixed[i];
        }
        for (size_t i = 0; i < columns; ++i) store_vector(out + i * out_step, lines[i]);
    }
};

// Item by item, the longer side in the inner loop, in parts that stay in the cache.
template <class Unit>
void transpose_items(Unit* out, size_t out_step, const Unit* x, size_t step, size_t rows, size_t columns) {
    // Parts at the edges are smaller, and a matrix without rows or columns is left alone.
    constexpr size_t part = 128;
    for (size_t i0 = 0; i0 < rows; i0 += part)
        for (size_t j0 = 0; j0 < columns; j0 += part) {
            const size_t height = chunk_at(i0, rows, part), width = chunk_at(j0, columns, part);
            Unit* const to = out + j0 * out_step + i0;
            const Unit* const from = x + i0 * step + j0;
            if (height >= width) {
                for (size_t j = 0; j < width; ++j)
#pragma GCC unroll 4
                    for (size_t i = 0; i < height; ++i) to[j * out_step + i] = from[i * step + j];
            } else {
                for (size_t i = 0; i < height; ++i)
#pragma GCC unroll 4
                    for (size_t j = 0; j < width; ++j) to[j * out_step + i] = from[i * step + j];
            }
        }
}

template <class Unit>
void transpose(void* result, size_t out_step, const void* items, size_t step, size_t rows, size_t columns) {
    Unit* const out = static_cast<Unit*>(result);
    const Unit* const x = static_cast<const Unit*>(items);
    // Items of 16 bytes are no integers and would make tiles of one column, so they go item by
    // item.
    if constexpr (std::is_integral_v<Unit>) {
        using t = tile<Unit>;
        constexpr size_t band = 256;                    // rows whose cache lines stay until they are used up
        // Without this test the subtractions below would wrap round.
        if (rows >= t::rows && columns >= t::columns) { // the last tiles overlap the ones before
            for (size_t top = 0; top < rows; top += band)
                for (size_t left = 0; left < columns; left += t::columns) {
                    // For 10 columns in tiles of 4, j is 0, 4 and 6: columns 6 and 7 are written
                    // twice with the same items. As the source is read again, the result must not
                    // overlap it.
                    const size_t j = left + t::columns > columns ? columns - t::columns : left;
                    for (size_t row = top, end = top + chunk_at(top, rows, band); row < end; row += t::rows) {
                        const size_t i = row + t::rows > rows ? rows - t::rows : row;
                        t::transpose(out + j * out_step + i, out_step, x + i * step + j, step);
                    }
                }
            return;
        }
    }
    transpose_items(out, out_step, x, step, rows, columns);
}

// The order is that of the tables' index, log2 of the item's bytes: 0 for one byte up to 4 for
// sixteen.
#define BY_UNIT(kernel)                                                                                                \
    {kernel<std::uint8_t>, kernel<std::uint16_t>, kernel<std::uint32_t>, kernel<uint64_t>, kernel<sixteen_bytes>}

} // namespace

// A const object would otherwise be local to this source, and kern_select.cpp could not refer to
// it.
extern const spread_rows spread;
// Being constant-initialised, it is complete before any start-up code copies it into a
// kernel_table.
constinit const spread_rows spread = {
    .repeat = BY_UNIT(repeat),
    .expand = BY_UNIT(expand),
    .where = {where<std::int16_t>, where<std::int32_t>},
    .shuffle_rows = rep_shuffle_rows,
    .transpose = BY_UNIT(transpose),
};

} // namespace zalvor::kernels::KERNEL_SET
