// Data from machines of the other byte order. There every field of several bytes is reversed, and the fields of a type
// word are allotted from its top bit down. Words and items may lie at any address.
#pragma once

#include "memory/pocket.h"

namespace zalvor {

// What sort of machine wrote a stream or a file: one byte that is kept beside it. If old_encoding is set, the low three
// bits are a number that stands for such flags. Nothing here depends on not_for_post_mortem.
namespace architecture {
constexpr std::uint8_t little_endian = 0x80, long_words = 0x20, not_for_post_mortem = 0x10, old_encoding = 0x08;
constexpr std::uint8_t unicode = 0x04, other_system = 0x02;
constexpr std::uint8_t ours = little_endian | long_words | unicode;
} // namespace architecture

// How the writer's machine differs from ours. swap: the order of bytes; narrow: words of 32 bits; edition: not the
// Unicode one; platform: the first two, or another system.
struct arch_difference {
    bool swap = false, narrow = false, edition = false, platform = false;
    bool any() const { return swap || narrow || edition || platform; }
};
arch_difference rt_arch_byte_options(std::uint8_t code);

inline void wsfile_swap_word64(word& w) { w = __builtin_bswap64(w); }
void wsfile_swap_words(void* words, word count);
void wsfile_swap_items(element_type type, void* items, word count);

// Our type word for the 32 bits of theirs, once those are in our byte order. DOMAIN ERROR where there is none.
word wsfile_native_type_word(std::uint32_t foreign);
inline void wsfile_swap_type_word(word& type) { type = wsfile_native_type_word(__builtin_bswap64(type) >> 32); }

void wsfile_swap_code_lines(pocket* code); // the table of lines; the type word is ours already

// A whole pocket whose length word is ours already. DOMAIN ERROR when it is none, or reaches beyond its length.
void wsfile_swap_pocket(pocket* p);

} // namespace zalvor
