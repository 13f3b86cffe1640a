#include "operators/reduce/bits.h"

#include "kernels/kern_table.h"
#include "memory/values/pockutil.h"

#include <algorithm>
#include <cstring>

namespace zalvor {

namespace {

void flip_bits(std::uint8_t* bits, word first, word count) {
    for (; count != 0 && (first & 7) != 0; --count, ++first) bits[first >> 3] ^= 0x80 >> (first & 7);
    for (; count >= 8; count -= 8, first += 8) bits[first >> 3] ^= 0xFF;
    if (count != 0) bits[first >> 3] ^= std::uint8_t(0xFF << (8 - count));
}

void fill_alternating(std::uint8_t* bits, word first, word count, bool value) {
    for (; count != 0 && (first & 7) != 0; --count, value = !value) set_bit_at(bits, first++, value);
    std::memset(bits + (first >> 3), value ? 0xAA : 0x55, count >> 3);
    for (first += count & ~word(7), count &= 7; count != 0; --count, value = !value) set_bit_at(bits, first++, value);
}

// Every bit becomes the parity of the ones up to it.
void accumulate_parity(std::uint8_t* out, const std::uint8_t* bits, word count, bool complement) {
    word carry = 0;
    for (word i = 0; i < count; i += 64) {
        word w = 0;
        const word bytes = std::min<word>(8, (count - i + 7) / 8);
        std::memcpy(&w, bits + i / 8, bytes);
        w = __builtin_bswap64(w);
        if (complement) w = ~w;
        for (unsigned shift = 1; shift < 64; shift *= 2) w ^= w >> shift;
        w ^= carry;
        carry = 0 - (w & 1);
        w = __builtin_bswap64(complement ? ~w : w);
        std::memcpy(out + i / 8, &w, bytes);
    }
}

} // namespace

bool bit_fold::reduce(const std::uint8_t* bits, word first, word count) const {
    if (counts_ones()) {
        const bool odd = kernels::kern_table.count_ones(bits, first, count) & 1;
        return odd != (truth == 0b1001 && count % 2 == 0);
    }
    const bool s = decisive();
    const word at = pock_find_bit(bits, first, count, s), complements = at == count ? count - 1 : at;
    const bool value = at == count ? !s : at == count - 1 ? s : apply(s, false);
    return value != (alternates() && complements % 2 != 0);
}

void bit_fold::scan(std::uint8_t* out, const std::uint8_t* bits, word rows, word count) const {
    if (counts_ones()) { // = is ≠ with everything complemented
        const bool complement = truth == 0b1001;
        accumulate_parity(out, bits, rows * count, complement);
        bool carried = false; // into the row
        for (word first = count; first < rows * count; first += count) {
            carried ^= bit_at(out, first - 1) != complement;
            if (carried) flip_bits(out, first, count);
        }
        return;
    }
    const bool s = decisive();
    for (word first = 0; first < rows * count; first += count) {
        const word at = pock_find_bit(bits, first, count, s);
        if (alternates())
            fill_alternating(out, first, at, !s);
        else
            pock_fill_bits(out, first, !s, at);
        if (at == count) continue;
        const bool complement = alternates() && at % 2 != 0;
        set_bit_at(out, first + at, s != complement);
        pock_fill_bits(out, first + at + 1, apply(s, false) != complement, count - at - 1);
    }
}

} // namespace zalvor
