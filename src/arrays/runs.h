// Items moved as they lie, whatever they are: for structural functions, whose results hold what their arguments hold.
//
// Nothing here allocates, so plain addresses serve. Items of nested arrays are moved uncounted: a new array counts its
// items once, when it is complete.
#pragma once

#include "memory/heap/memory1.h"
#include "memory/pocket.h"

#include <algorithm>
#include <cstring>
#include <optional>

namespace zalvor {

struct unit16 {
    word low, high;
};

// Calls body(unit) with an unsigned type of that many bytes; false for widths without one.
template <class Body> bool with_unit(word bytes, Body&& body) {
    switch (bytes) {
    case 1: body(std::uint8_t()); return true;
    case 2: body(std::uint16_t()); return true;
    case 4: body(std::uint32_t()); return true;
    case 8: body(std::uint64_t()); return true;
    case 16: body(unit16()); return true;
    default: return false;
    }
}

// Rows are often so short that a call would cost more than the copy.
inline void copy_bytes(std::uint8_t* to, const std::uint8_t* from, word n) {
    if (n > 16 || n < 4) {
        if (n > 3) return (void)std::memcpy(to, from, n);
        for (; n != 0; --n) *to++ = *from++;
    } else if (n >= 8) {
        word first, last; // they may overlap
        std::memcpy(&first, from, 8);
        std::memcpy(&last, from + n - 8, 8);
        std::memcpy(to, &first, 8);
        std::memcpy(to + n - 8, &last, 8);
    } else {
        std::uint32_t first, last;
        std::memcpy(&first, from, 4);
        std::memcpy(&last, from + n - 4, 4);
        std::memcpy(to, &first, 4);
        std::memcpy(to + n - 4, &last, 4);
    }
}

// Copies one of many texts, one behind the other, whose lengths no branch could foretell. It reads whole words and
// writes up to two of them; the next text covers what is too much.
inline void copy_ahead(std::uint8_t* to, const std::uint8_t* from, word n) {
    if (n > 2 * sizeof(word)) return (void)std::memcpy(to, from, n);
    std::memcpy(to, from, sizeof(word));
    if (n > sizeof(word)) std::memcpy(to + sizeof(word), from + sizeof(word), sizeof(word));
}

// A place in the data of an array. Booleans are counted in bits, everything else in items.
struct item_place {
    std::uint8_t* data;
    word index = 0;
    unsigned log2_bits;

    item_place(pocket* p, word at = 0) : data(p->data()), index(at), log2_bits(info_of(p->element()).log2_bits) {}
    std::uint8_t* address() const { return data + (index << log2_bits >> 3); }
};

void items_copy(item_place& to, item_place& from, word count); // both move on

// `rows` runs of `count` items; the steps tell how far each lies from the one before, and may go backwards.
void items_copy_rows(item_place to, word to_step, item_place from, word from_step, word count, word rows);

// Many short rows, all rearranged in the same way, cost less at once than one by one.
struct row_map {
    static constexpr word longest = 64;
    static constexpr std::int64_t fill = -1;
    word length = 0;
    std::int64_t source[longest]; // for each item of a result's row: its place in the source's row

    void add(word first, word count) {
        while (count-- != 0) source[length++] = std::int64_t(first++);
    }
    void add_fills(word count) {
        while (count-- != 0) source[length++] = fill;
    }
};
bool items_map_pays(const pocket* from, word rows, word from_length, word to_length);
void items_map_rows(pocket* to, pocket* from, word rows, word from_length, const row_map& map, held fill = {});

// The fill of an array's type: zero, blank, or the item of a nested one.
void items_fill(item_place& to, element_type type, word count, held item = {});

// What stands in the first `have` bytes is repeated until there are `wanted`, or until an interrupt that may stop it.
void bytes_repeat(std::uint8_t* data, word have, word wanted, bool may_stop);
template <class Unit> void units_fill(Unit* to, Unit value, word count) {
    constexpr word few = 64;
    const word written = std::min(few, count);
    for (word i = 0; i < written; ++i) to[i] = value;
    if (written != count)
        bytes_repeat(reinterpret_cast<std::uint8_t*>(to), few * sizeof(Unit), count * sizeof(Unit), false);
}

// What stands in the first `have` items is repeated until there are `count`.
void items_repeat(pocket* p, word have, word count);

void items_share(pocket* nested, word from = 0); // counts the items of a new array; others are left alone

// For the time before that: an interrupt would release items with the new array that it hasn't counted.
class items_uncounted {
    std::optional<ws_uninterrupted> whole_;

  public:
    explicit items_uncounted(const pocket* made) {
        if (made->is_nested()) whole_.emplace();
    }
};

} // namespace zalvor
