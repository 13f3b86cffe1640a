// Simple vectors of a few thousand items at most, the commonest arrays by far. Code that has no step to spare makes and
// reads them without the generality of pock_new and the accessors.
#pragma once

#include "memory/heap/memory1.h"

namespace zalvor {

namespace short_vector {

constexpr word longest = 16384, rank_and_class = 0x1F;
constexpr std::size_t header = 4; // words

inline bool is(const pocket* p) { // of two items or more
    return (p->type & 0xFF) == rank_and_class && p->shape()[0] - 2 < longest;
}
inline word* items(held vector) { return vector->words() + header; }

// With one reference for the caller. Not for decimal numbers, whose items must be aligned. May move pockets, as every
// allocation.
inline pocket* make(word type_word, word count, word words_of_items) {
    pocket* const made = ws_alloc(std::int64_t(words_of_items + header));
    made->count = 1;
    made->type = type_word;
    made->shape()[0] = count;
    return made;
}
inline pocket* make(element_type type, word count) {
    return make(word(type) << 8 | rank_and_class, count, ((count << info_of(type).log2_bits) + 63) / 64);
}

} // namespace short_vector

} // namespace zalvor
