// The workspace heap: one run of blocks, first-fit allocation from a roving pointer, growth at the upper end. The
// length of a block is negative while it is in use; a length of 0 ends the heap.
#pragma once

#include "codes/err.h"
#include "memory/regs.h"
#include "runtime/attention.h"

#include <algorithm>

namespace zalvor {

pocket* ws_alloc(std::int64_t words); // a block in use of exactly that length; its type word and last word are 0
inline pocket* ws_new_record(std::int64_t words, word type) { // one reference, and every word after the type is 0
    pocket* const p = ws_alloc(words);
    std::fill_n(p->words() + header_words, words - std::int64_t(header_words), 0);
    p->count = 1;
    p->type = type;
    return p;
}
pocket* ws_alloc_aligned(std::int64_t words, unsigned rank, unsigned alignment); // of the first item, in words
void ws_free(pocket* block);
void ws_note_free(pocket* block, std::int64_t words); // its length says already that it is free
void ws_coalesce_after(pocket* free_block);           // takes in the free blocks that follow it
// Lengthens the heap by `need` words, and by up to `extra` more; -1: by ws_growth_step. Answers by how many, which may
// be less than `need`.
std::int64_t ws_extend(std::int64_t need, std::int64_t extra);
std::int64_t ws_growth_step(std::int64_t need);
word ws_room();         // bytes that ordinary code may still take; right after a compaction
word ws_usable_bytes(); // what it may take in all
void ws_heap_init();

// Vectors change length in place where the block allows it.
void pock_shrink_vector(pocket* vector, word count);
void pock_grow_vector(slot& vector, word added);
word* pock_resize(slot& s, std::int64_t extra_words); // address of the first added word; the added words are 0
word* pock_resize(held& root_word, std::int64_t extra_words);
bool pock_try_grow(pocket* p, element_type type, unsigned rank, word count); // only makes room; false: it couldn't
void pock_trim(pocket* p);                               // cuts off what an array's items don't need
pocket* pock_begin_later(pocket* p, std::int64_t words); // its first words go; the caller writes the shape
void pock_trim_to_headroom(pocket* p);                   // the next allocations leave alone what is cut off

using block_visitor = pocket* (*)(pocket* block); // returns the block from which the walk goes on
void ws_for_each_block(block_visitor visit);

// Ordinary code leaves a little room in a full workspace. While one of these lives, that room may be used too: to
// handle the error, to read the next line and to run the command that clears up.
class ws_reserve {
  public:
    ws_reserve();
    ~ws_reserve();
    ws_reserve(const ws_reserve&) = delete;
};

struct heap_state {
    pocket *start, *top, *rover, *lowest_free;
    std::int64_t size_limit, size_minimum; // bytes; 0: none
    pocket* high_water;
    std::int32_t small_int_low, small_int_high; // of the scalars that reg.small_integers holds ready
};
extern heap_state ws_heap;

inline bool ws_in_heap(const pocket* p) { return p >= ws_heap.start && p < ws_heap.top; }
inline pocket* ws_after(pocket* block, std::int64_t words) { return reinterpret_cast<pocket*>(block->words() + words); }
inline std::int64_t ws_distance(const pocket* from, const pocket* to) { return to->words() - from->words(); }

extern std::int64_t ws_search_steps;  // blocks that searches may still pass before the heap is packed
extern std::int64_t ws_crowded_words; // from the heap's start: up to there, searches begin above the small blocks

// An interrupt is only noted when it comes. Running code meets it where it looks: at each allocation, between lines,
// and in loops that may take long. The first to meet it raises it and disarms the others.
inline constexpr volatile bool& ws_interrupt_pending = rt_attention.interrupt;
extern bool ws_interrupts_armed;
[[noreturn]] void ws_raise_interrupt(std::uint32_t error);
inline void ws_meet_interrupt(std::uint32_t error = err::interrupt) {
    if (ws_interrupt_pending && ws_interrupts_armed) [[unlikely]]
        ws_raise_interrupt(error);
}

class ws_uninterrupted { // what is done in its scope is done whole
    const bool armed_ = std::exchange(ws_interrupts_armed, false);

  public:
    ~ws_uninterrupted() { ws_interrupts_armed = armed_; }
};

// Stress mode: every n-th allocation moves every pocket and makes the old place unreadable. 0: off.
void ws_set_stress(unsigned every);

} // namespace zalvor
