/*
 * Folds and scans packed bits with the Boolean function that `truth` describes. Along rows,
 * functions that count ones come down to parity, and for the others the first decisive bit settles
 * the result. Along columns, whole rows are combined word by word, in reductions from the last to
 * the first. Bits run from the high end of each byte and rows follow each other without padding,
 * so a row may begin inside a byte.
 */
#include "operators/reduce/bits.h"

#include "kernels/kern_table.h"
#include "memory/values/pockutil.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <vector>

namespace zalvor {

namespace {

void flip_bits(std::uint8_t* bits, word first, word count) {
    for (; count != 0 && (first & 7) != 0; --count, ++first) bits[first >> 3] ^= 0x80 >> (first & 7);
    for (; count >= 8; count -= 8, first += 8) bits[first >> 3] ^= 0xFF;
    if (count != 0) bits[first >> 3] ^= std::uint8_t(0xFF << (8 - count));
}

void fill_alternating(std::uint8_t* bits, word first, word count, bool value) {
    for (; count != 0 && (first & 7) != 0; --count, value = !value) set_bit_at(bits, first++, value);
    // 0xAA begins with a 1 and 0x55 with a 0. Eight is even, so `value` is also right for the
    // first bit after the whole bytes.
    std::memset(bits + (first >> 3), value ? 0xAA : 0x55, count >> 3);
    for (first += count & ~word(7), count &= 7; count != 0; --count, value = !value) set_bit_at(bits, first++, value);
}

// A run of bits that begins with a word of its own, as the kernels want it.
class aligned_bits {
  public:
    explicit aligned_bits(word most) : words(most / 64 + 1) {}
    std::uint8_t* data() { return reinterpret_cast<std::uint8_t*>(words.data()); }
    void load(const std::uint8_t* bits, word first, word count) { pock_copy_bits(data(), 0, bits, first, count); }
    void combine(unsigned truth, const aligned_bits& left, word count) { // this becomes: left f this
        kernels::kern_table.bool_pair[truth](words.data(), left.words.data(), words.data(), (count + 63) / 64);
    }

  private:
    std::vector<word> words;
};

// A small matrix whose rows fit into a word, wherever in a byte they begin.
class small_rows {
    static constexpr word most_bits = 1024;
    // 1024 bits take 128 bytes, one more if they begin inside a byte, and the word behind them
    // lets operator[] read 8 bytes even at the last row.
    std::uint8_t near[most_bits / 8 + 1 + sizeof(word)];
    word first, columns;

  public:
    // 57 is 64 less the 7 bits that operator[] may have to shift out.
    static bool suit(word rows, word columns) { return columns > 1 && columns <= 57 && rows * columns <= most_bits; }
    small_rows(const std::uint8_t* bits, word start, word rows, word columns) : first(start % 8), columns(columns) {
        std::memcpy(near, bits + start / 8, (first + rows * columns + 7) / 8);
    }
    word operator[](word row) const { // and what follows
        // With `first` 3 and 10 columns, row 2 begins at bit 23: in byte 2, shifted by 7. The swap
        // puts the first byte on top, so that the row's first column becomes the highest bit.
        const word at = first + row * columns;
        word bytes;
        std::memcpy(&bytes, near + at / 8, sizeof bytes);
        return __builtin_bswap64(bytes) << at % 8;
    }
};

} // namespace

// Does 64 applications at once: each mask is all ones where the function gives 1. For ∧ only
// where(true, true) is, which leaves left & right.
word bit_fold::apply_to_words(word left, word right) const {
    const auto where = [this](bool l, bool r) { return apply(l, r) ? ~word(0) : 0; };
    return (left & ((right & where(true, true)) | (~right & where(true, false)))) |
           (~left & ((right & where(false, true)) | (~right & where(false, false))));
}

bool bit_fold::reduce(const std::uint8_t* bits, word first, word count) const {
    if (counts_ones()) {
        const bool odd = kernels::kern_table.count_ones(bits, first, count) & 1;
        // =/ gives 1 when the number of zeros is even, so the parity of the ones is turned round
        // for an even count. =/1 0 0 has one 1 among three items and gives 1.
        return odd != (truth == 0b1001 && count % 2 == 0);
    }
    // A decisive item fixes the result whatever stands to its right; the items before it pass that
    // on or, if the function alternates, complement it. ⍲/1 1 0 1 finds the 0 at index 2, starts
    // from 1 and complements twice, which gives 1. The last item has nothing to its right and
    // stands for itself. `count` must be at least 1.
    const bool s = decisive();
    const word at = pock_find_bit(bits, first, count, s), complements = at == count ? count - 1 : at;
    bool value = apply(s, false);
    if (at == count - 1) value = s;
    if (at == count) value = !s;
    return value != (alternates() && complements % 2 != 0);
}

void bit_fold::reduce_rows(std::uint8_t* out, const std::uint8_t* bits, word rows, word count) const {
    if (all_or_any()) return kernels::kern_table.test_rows(out, bits, rows, count, identity());
    for (word i = 0; i < rows; ++i) set_bit_at(out, i, reduce(bits, i * count, count));
}

bool bit_fold::suits_columns(word rows, word columns) const {
    constexpr word worth_halving = 1024;
    return columns >= wide_row || small_rows::suit(rows, columns) ||
           (columns > 1 && associates() && rows * columns >= worth_halving);
}

// Where the order doesn't matter, many narrow rows count as one, which is folded in halves at the end.
void bit_fold::reduce_columns(std::uint8_t* out, const std::uint8_t* bits, word blocks, word rows, word columns) const {
    if (small_rows::suit(rows, columns)) {
        for (word block = 0; block < blocks; ++block) {
            const small_rows row(bits, block * rows * columns, rows, columns);
            word so_far = row[rows - 1];
            for (word i = rows - 1; i-- != 0;) so_far = apply_to_words(row[i], so_far);
            so_far = __builtin_bswap64(so_far);
            pock_copy_bits(out, block * columns, reinterpret_cast<const std::uint8_t*>(&so_far), 0, columns);
        }
        return;
    }
    constexpr word worthwhile = 16384;
    // A power of two, so that the halving below ends at exactly one row. 1000 rows of 100 columns
    // go 128 together: seven full pieces and a rest of 104 rows, which the identity fills up.
    const word together = associates() ? std::bit_floor(std::clamp<word>(worthwhile / columns, 1, rows)) : 1;
    const word size = together * columns, rest = rows % together * columns;
    aligned_bits so_far(size), next(size);
    for (word block = 0; block < blocks; ++block) {
        const word first = block * rows * columns;
        word at = rows / together * size;
        if (rest == 0) {
            so_far.load(bits, first + (at -= size), size);
        } else {
            so_far.load(bits, first + at, rest);
            pock_fill_bits(so_far.data(), rest, identity(), size - rest);
        }
        while (at != 0) {
            next.load(bits, first + (at -= size), size);
            so_far.combine(truth, next, size);
        }
        for (word half = size / 2; half >= columns; half /= 2) {
            next.load(so_far.data(), half, half);
            so_far.combine(truth, next, half);
        }
        pock_copy_bits(out, block * columns, so_far.data(), 0, columns);
    }
}

void bit_fold::scan_columns(std::uint8_t* out, const std::uint8_t* bits, word blocks, word rows, word columns) const {
    aligned_bits so_far(columns), next(columns);
    for (word row = 0; row < blocks * rows; ++row) {
        const bool begins = row % rows == 0;
        (begins ? so_far : next).load(bits, row * columns, columns);
        // The new row is the left argument and all before it the right one, which makes a scan
        // only where order and grouping don't matter.
        if (!begins) so_far.combine(truth, next, columns);
        pock_copy_bits(out, row * columns, so_far.data(), 0, columns);
    }
}

void bit_fold::scan(std::uint8_t* out, const std::uint8_t* bits, word rows, word count) const {
    if (associates() && count <= kernels::longest_bit_row)
        return kernels::kern_table.accumulate_rows(out, bits, rows, count, counts_ones(), identity());
    if (counts_ones()) { // = is ≠ with everything complemented
        const bool complement = truth == 0b1001;
        kernels::kern_table.running_parity(out, bits, rows * count, complement);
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
        // ⍲\1 1 0 1 has its decisive 0 at index 2: the items before it give 1 0, the 0 itself
        // gives 0, and everything behind it gives 1.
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
