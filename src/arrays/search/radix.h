// Sorting by the bits of keys, for lists whose places fit into 32 bits. Items that agree in their keys keep their
// order.
#pragma once

#include "memory/heap/stretches.h"

#include <algorithm>
#include <bit>
#include <numeric>
#include <vector>

namespace zalvor {

// Sorts words that have a key in their upper half. The spare room is as long. The lower halves must ascend, as places
// in a list do: short lists are sorted by whole words, and so words with equal keys keep their order there, too.
void radix_sort(word* words, word* spare, word count);

// Keys: numbers without sign that stand in the order of the items.
constexpr std::uint8_t key_of(std::uint8_t x) { return x; }
constexpr std::uint16_t key_of(char16_t x) { return x; }
constexpr std::uint32_t key_of(char32_t x) { return x; }
constexpr std::uint8_t key_of(std::int8_t x) { return std::uint8_t(x) ^ 0x80; }
constexpr std::uint16_t key_of(std::int16_t x) { return std::uint16_t(x) ^ 0x8000; }
constexpr std::uint32_t key_of(std::int32_t x) { return std::uint32_t(x) ^ 0x80000000; }
constexpr word key_sign = word(1) << 63;
constexpr word key_of(std::int64_t x) { return word(x) ^ key_sign; }
inline word key_of(double x) {
    const auto bits = std::bit_cast<std::int64_t>(x + 0.0); // ¯0 is 0
    return word(bits) ^ (word(bits >> 63) | key_sign);
}

// How often key(i) has each value below the range.
template <class Key> std::vector<std::uint32_t> count_keys(word count, word range, Key key) {
    constexpr word ways = 4, narrow = 256; // neighbours with one key would wait for each other's counter
    std::vector<std::uint32_t> counts(range);
    word i = 0;
    if (range <= narrow && count > ways * narrow) {
        std::uint32_t apart[ways][narrow] = {};
        ws_in_stretches(count / ways, [&](word, word end) {
            for (; i < end * ways; i += ways)
                ++apart[0][key(i)], ++apart[1][key(i + 1)], ++apart[2][key(i + 2)], ++apart[3][key(i + 3)];
        });
        for (word k = 0; k < range; ++k) counts[k] = apart[0][k] + apart[1][k] + apart[2][k] + apart[3][k];
    }
    ws_in_stretches(count - i, [&, from = i, at = counts.data()](word start, word end) {
        for (word k = from + start; k < from + end; ++k) ++at[key(k)];
    });
    return counts;
}

// The digits by which many keys of so many bits are sorted, the lowest first. There are at least two.
struct radix_digits {
    static constexpr unsigned widest = 11, most = 6;
    static constexpr word shortest_list = 1024; // for fewer items the counters cost more than they save
    unsigned count, width;

    explicit radix_digits(unsigned bits)
        : count(std::max((bits + widest - 1) / widest, 2u)), width((bits + count - 1) / count) {}
};

// One pass for each digit. The first reads item(i), the last hands the items to put(place, item); between them the
// items lie in the two rooms by turns, at the end in the first.
template <class Item, class Source, class Key, class Put>
void radix_passes(word count, radix_digits digits, Item* room, Item* other_room, Source item, Key key, Put put) {
    std::uint32_t places[radix_digits::most][1 << radix_digits::widest];
    const word lots = word(1) << digits.width;
    const auto digit = [=](Item x, unsigned d) { return word(key(x)) >> d * digits.width & (lots - 1); };
    for (unsigned d = 0; d < digits.count; ++d) std::fill_n(places[d], lots, 0);
    ws_in_stretches(count, [&](word start, word end) {
        for (word i = start; i < end; ++i) {
            const Item x = item(i);
            ++places[0][digit(x, 0)], ++places[1][digit(x, 1)];
            for (unsigned d = 2; d < digits.count; ++d) ++places[d][digit(x, d)];
        }
    });
    const auto pass = [&](unsigned d, auto from, auto to) {
        std::uint32_t* const next = places[d];
        std::exclusive_scan(next, next + lots, next, 0u);
        ws_in_stretches(count, [&](word start, word end) {
            for (word i = start; i < end; ++i) {
                const Item x = from(i);
                to(next[digit(x, d)]++, x);
            }
        });
    };
    const auto reading = [](const Item* from) { return [=](word i) { return from[i]; }; };
    const auto writing = [](Item* to) { return [=](word place, Item x) { to[place] = x; }; };
    if (digits.count % 2 == 1) std::swap(room, other_room);
    pass(0, item, writing(room));
    for (unsigned d = 1; d + 1 < digits.count; ++d, std::swap(room, other_room))
        pass(d, reading(room), writing(other_room));
    pass(digits.count - 1, reading(room), put);
}

} // namespace zalvor
