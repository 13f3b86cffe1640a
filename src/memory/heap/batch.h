// Several pockets for the price of one allocation. Nothing moves while they are taken, so whoever joins them to a
// structure may hold plain addresses.
#pragma once

#include "memory/heap/memory1.h"
#include "memory/layouts.h"

#include <cstring>

namespace zalvor {

// The first block of a batch that has just been freed, or null. A loop that makes and drops them then stays in the
// cache. Whoever joins it to the block before it, or packs the heap, forgets it.
inline pocket* ws_vacated = nullptr;
pocket* ws_alloc_in_vacated(std::int64_t words); // or, where that is too small, like any other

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
