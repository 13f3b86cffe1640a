// Several pockets for the price of one allocation. Nothing moves while they are taken, so whoever joins them to a
// structure may hold plain addresses.
#pragma once

#include "memory/heap/guard.h"
#include "memory/heap/memory1.h"
#include "memory/layouts.h"

#include <cstring>

namespace zalvor {

// The first block of a batch that has just been freed, or null. A loop that makes and drops them then stays in the
// cache. Whoever joins it to the block before it, or packs the heap, forgets it.
inline pocket* ws_vacated = nullptr;
pocket* ws_alloc_in_vacated(std::int64_t words); // or, where that is too small, like any other

// For the pockets of a batch: their room is meant for the next one, and does not draw the roving pointer back.
inline void ws_free_in_batch(pocket* block) {
    if (!ws_in_heap(block)) return ws_free(block);
    block->length = -block->length;
    ws_hide(block);
    if (block < ws_heap.lowest_free) ws_heap.lowest_free = block;
}

class ws_batch { // nothing else may be allocated while it lives
  public:
    explicit ws_batch(std::int64_t most_words)
        : next_(ws_alloc_in_vacated(most_words)), end_(ws_after(next_, most_words)) {
        std::memset(static_cast<void*>(next_), 0, most_words * sizeof(word));
    }
    ~ws_batch() {
        if (next_ == end_) return;
        next_->length = -ws_distance(next_, end_);
        ws_free(next_);
    }
    ws_batch(const ws_batch&) = delete;

    // All its words are empty; one reference for the caller.
    template <class Pocket> Pocket* take(word type, std::int64_t words = words_in<Pocket>) {
        pocket* const taken = std::exchange(next_, ws_after(next_, words));
        taken->length = -words;
        taken->count = 1;
        taken->type = type;
        return static_cast<Pocket*>(taken);
    }

  private:
    pocket* next_;
    pocket* const end_;
};

} // namespace zalvor
