#include "arrays/search/radix.h"

#include <algorithm>
#include <bit>
#include <utility>

namespace zalvor {

namespace {

constexpr word few = 24;

void insertion_sort(word* words, word count) {
    for (word i = 1; i < count; ++i) {
        const word w = words[i];
        word j = i;
        for (; j != 0 && words[j - 1] > w; --j) words[j] = words[j - 1];
        words[j] = w;
    }
}

// The words are dealt out by their highest bits that differ, then each lot is sorted by itself. Each level deals
// into the other room, so it is told where the sorted words must lie. Only the lowest `bits` of the keys still differ.
void sort(word* words, word* spare, word count, unsigned bits, bool into_spare) {
    const auto leave = [&] {
        if (into_spare) std::copy_n(words, count, spare);
    };
    if (count <= few) {
        insertion_sort(words, count);
        return leave();
    }
    word differing = 0;
    for (word i = 0; i < count; ++i) differing |= words[i] ^ words[0];
    differing = differing >> 32 & ((word(1) << bits) - 1);
    if (differing == 0) return leave();
    bits = unsigned(std::bit_width(differing));

    constexpr unsigned widest = 11;
    const unsigned digit = std::min({bits, widest, std::max(unsigned(std::bit_width(count)) - 3, 4u)});
    const unsigned rest = bits - digit, shift = 32 + rest;
    const word lots = word(1) << digit;
    word ends[1 << widest];
    std::fill_n(ends, lots, 0);
    for (word i = 0; i < count; ++i) ++ends[words[i] >> shift & (lots - 1)];
    word largest = 0;
    for (word lot = 0, start = 0; lot < lots; ++lot) {
        largest = std::max(largest, ends[lot]);
        start += std::exchange(ends[lot], start);
    }
    for (word i = 0; i < count; ++i) spare[ends[words[i] >> shift & (lots - 1)]++] = words[i];
    if (rest == 0 || largest <= few) {
        if (rest != 0) insertion_sort(spare, count); // nothing is far from its place
        if (!into_spare) std::copy_n(spare, count, words);
        return;
    }
    for (word lot = 0, start = 0; lot < lots; start = ends[lot++])
        if (start != ends[lot]) sort(spare + start, words + start, ends[lot] - start, rest, !into_spare);
}

} // namespace

void radix_sort(word* words, word* spare, word count) {
    constexpr unsigned key_bits = 32;
    if (count < radix_digits::shortest_list) return sort(words, spare, count, key_bits, false);
    word differing = 0;
    for (word i = 0; i < count; ++i) differing |= (words[i] ^ words[0]) >> key_bits;
    if (differing == 0) return;
    const unsigned unused = unsigned(std::countr_zero(differing));
    const radix_digits digits(unsigned(std::bit_width(differing)) - unused);
    const bool ends_in_spare = digits.count % 2 == 1; // the first pass can't write where it reads
    word *const last = ends_in_spare ? spare : words, *const other = ends_in_spare ? words : spare;
    radix_passes(
        count, digits, other, last, [=](word i) { return words[i]; }, [=](word w) { return w >> (key_bits + unused); },
        [=](word place, word w) { last[place] = w; });
    if (ends_in_spare) std::copy_n(spare, count, words);
}

} // namespace zalvor
