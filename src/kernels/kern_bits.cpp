// Booleans a word at a time: parities, short rows several to a word, bits repeated and spread out.
#include "kernels/kern_bits.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

constexpr uint64_t low_bits(size_t n) { return n == 0 ? 0 : ~uint64_t(0) >> (64 - n); }

template <class Words> Words parities_within(Words w) {
    for (unsigned shift = 1; shift < 64; shift *= 2) w ^= w >> shift;
    return w;
}

// For the parities of the words in a register: which of them the ones before turn over.
constexpr size_t lanes = vector_bytes / sizeof(uint64_t);
struct turn_table {
    alignas(vector_bytes) uint64_t turn[1 << lanes][lanes] = {};
    constexpr turn_table() {
        for (unsigned odd = 0; odd < 1 << lanes; ++odd)
            for (unsigned i = 1; i < lanes; ++i) turn[odd][i] = turn[odd][i - 1] ^ -uint64_t(odd >> (i - 1) & 1);
    }
};
constexpr turn_table turns;

struct bytes_of_words_reversed {
    static constexpr size_t of(size_t lane) { return lane ^ 7; }
};

void running_parity(byte* out, const byte* bits, size_t n, bool complement) {
    using words = vector_of<uint64_t>;
    const auto swapped = [](auto v) { return words(shuffled<bytes_of_words_reversed>(vector_of<byte>(v))); };
    const uint64_t flip = -uint64_t(complement);
    const size_t count = (n + 63) / 64;
    uint64_t carry = flip;
    size_t i = 0;
    for (; i + lanes <= count; i += lanes) {
        const words w = parities_within(swapped(load_vector(bits + 8 * i)) ^ flip);
        const unsigned odd = sign_bits(vector_of<double>(w << 63));
        store_vector(out + 8 * i, swapped(w ^ load_vector(turns.turn[odd]) ^ carry));
        carry ^= -uint64_t(__builtin_popcount(odd) & 1);
    }
    for (; i < count; ++i) {
        const uint64_t w = parities_within(word_at(bits, i) ^ flip);
        put_word(out, i, w ^ carry);
        carry ^= -(w & 1);
    }
}

// Calls body(rows at the top of a word, how many) with at most `together` rows at a time.
template <class Body> void each_word_of_rows(const byte* bits, size_t rows, size_t n, size_t together, Body body) {
    const size_t size = together * n, total = rows * n;
    size_t at = 0;
    for (; at + 128 <= total; at += size) { // two words can be read, whether the second is needed or not
        const unsigned shift = at & 63;
        body(word_at(bits, at >> 6) << shift | word_at(bits, (at >> 6) + 1) >> 1 >> (63 - shift), together);
    }
    for (; at < total; at += size) {
        const size_t some = total - at < size ? total - at : size;
        body(bits_from(bits, at, some), some / n);
    }
}

void count_rows(std::int8_t* out, const byte* bits, size_t rows, size_t n) {
    const uint64_t row = top_bits(n);
    each_word_of_rows(bits, rows, n, 64 / n, [&out, row, n](uint64_t w, size_t some) {
        std::int8_t* const counts = out;
        for (size_t i = 0; i < some; ++i, w <<= n % 64) counts[i] = std::int8_t(__builtin_popcountll(w & row));
        out += some;
    });
}

bool has_other_bits(const byte* bits, size_t at, size_t n, uint64_t usual) {
    for (; n > 64; at += 64, n -= 64)
        if (bits_from(bits, at, 64) != usual) return true;
    return ((bits_from(bits, at, n) ^ usual) & top_bits(n)) != 0;
}

// Taking 1 from each row, with its first bit set beforehand, borrows that bit just where the others are all 0.
void test_rows(byte* out, const byte* bits, size_t rows, size_t n, bool all) {
    const uint64_t flip = -uint64_t(all);
    if (n > 32) { // a row has a word of its own, and its first one nearly always decides
        for (size_t i = 0; i < rows; i += 8) {
            unsigned decided = 0;
            for (size_t k = 0; k < chunk_at(i, rows, 8); ++k)
                decided |= unsigned(has_other_bits(bits, (i + k) * n, n, flip)) << (7 - k);
            out[i / 8] = byte(decided ^ flip);
        }
        return;
    }
    const size_t together = 64 / n;
    const uint64_t firsts = column_mask(0, n, together), lasts = column_mask(n - 1, n, together);
    bit_writer to(out, 0);
    each_word_of_rows(bits, rows, n, together, [&](uint64_t w, size_t some) {
        w ^= flip;
        to.put(extract((((w | firsts) - lasts) | w) ^ flip, firsts) << (64 - together) & top_bits(some), some);
    });
    to.finish();
}

// Each bit takes in the one before it, then the two before those, and so on; masks keep the rows apart.
void accumulate_rows(byte* out, const byte* bits, size_t rows, size_t n, bool parity, bool complement) {
    const size_t together = 64 / n;
    uint64_t within[6];
    unsigned rounds = 0;
    for (size_t distance = 1; distance < n; distance *= 2)
        within[rounds++] = columns_mask(distance, n - distance, n, together);
    const uint64_t flip = -uint64_t(complement);
    bit_writer to(out, 0);
    each_word_of_rows(bits, rows, n, together, [&](uint64_t w, size_t some) {
        w ^= flip;
        for (unsigned i = 0; i < rounds; ++i) {
            const uint64_t before = w >> (1 << i) & within[i];
            w = parity ? w ^ before : w | before;
        }
        to.put((w ^ flip) & top_bits(some * n), some * n);
    });
    to.finish();
}

// The map is cut into passes within which the bits keep their order: each is picked out and put down in one step.
void shuffle_bit_rows(byte* out, size_t out_n, const byte* bits, size_t n, const std::int8_t* map, size_t rows) {
    const size_t together = 64 / (n > out_n ? n : out_n);
    struct {
        uint64_t from, to;
    } pass[longest_bit_row] = {};
    size_t last = 0;
    for (int j = 0, before = -1; j < int(out_n); ++j) {
        if (map[j] < 0) continue;
        last += map[j] <= before;
        before = map[j];
        pass[last].from |= column_mask(size_t(before), n, together);
        pass[last].to |= column_mask(size_t(j), out_n, together);
    }
    bit_writer to(out, 0);
    each_word_of_rows(bits, rows, n, together, [&](uint64_t w, size_t some) {
        uint64_t made = 0;
        for (size_t i = 0; i <= last; ++i) made |= deposit(extract(w, pass[i].from), pass[i].to);
        to.put(made & top_bits(some * out_n), some * out_n);
    });
    to.finish();
}

inline void put_run(bit_writer& to, uint64_t bit, size_t n) {
    for (; n >= 64; n -= 64) to.put(-bit, 64);
    to.put(-bit & ~(~uint64_t(0) >> n), n);
}
inline uint64_t bit_at(const byte* bits, size_t i) { return bits[i / 8] >> (7 - i % 8) & 1; }

// Each bit is put at the end of its run, which one product then fills.
void repeat_each_bit(byte* out, const byte* bits, size_t n, size_t times) {
    bit_writer to(out, 0);
    if (const size_t together = 64 / times; together > 1) {
        const uint64_t ends = column_mask(times - 1, times, together), run = low_bits(times);
        each_word_of_rows(bits, n, 1, together, [&](uint64_t w, size_t some) {
            to.put(deposit(w >> (64 - together), ends) * run & top_bits(some * times), some * times);
        });
    } else {
        for (size_t i = 0; i < n; ++i) put_run(to, bit_at(bits, i), times);
    }
    to.finish();
}

size_t repeat_bits(byte* out, size_t out_at, const byte* bits, size_t at, const std::int32_t* counts, size_t n) {
    bit_writer to(out, out_at);
    for (size_t i = 0; i < n; ++i) put_run(to, bit_at(bits, at + i), size_t(counts[i]));
    to.finish();
    return to.index * 64 + to.used - out_at;
}

void expand_by_mask(byte* out, size_t out_at, const byte* bits, size_t at, const byte* mask, size_t n) {
    bit_writer to(out, out_at);
    for (size_t i = 0; i < n; i += 64) {
        const size_t count = chunk_at(i, n, 64);
        const uint64_t places = word_at(mask, i / 64) & top_bits(count);
        const size_t used = __builtin_popcountll(places);
        to.put(used == 0 ? 0 : deposit(bits_from(bits, at, used) >> (64 - used), places), count);
        at += used;
    }
    to.finish();
}

} // namespace

extern const bit_rows bitwise;
constinit const bit_rows bitwise = {
    .running_parity = running_parity,
    .test_rows = test_rows,
    .count_rows = count_rows,
    .accumulate_rows = accumulate_rows,
    .shuffle_bit_rows = shuffle_bit_rows,
    .repeat_each_bit = repeat_each_bit,
    .repeat_bits = repeat_bits,
    .expand_bits = expand_by_mask,
};

} // namespace zalvor::kernels::KERNEL_SET
