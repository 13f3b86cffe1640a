// An argument in the type in which a function computes: its own data where the type is right, else converted stretch by
// stretch. Complex numbers must be real where a real one is wanted, decimals in the range of floats.
#pragma once

#include "memory/heap/memory1.h"
#include "memory/values/acc.h"

#include <algorithm>

namespace zalvor {

class scal_source {
  public:
    static constexpr word stretch = 512;

    scal_source(const slot& array, element_type wanted, word first = 0); // the item from which on it is read
    bool converts() const { return !direct && !single; }
    // The items from `start` on, counted from the array's first one. If it converts, each call must go on where the
    // last one ended, and ask for a stretch at most.
    const void* items(word start, word count);

  private:
    void convert(word count);
    cursor_acc from;
    element_type wanted;
    bool single, direct;
    alignas(16) std::uint8_t buffer[stretch * 16];
};

// Calls visit(items, position of the first, count) for one stretch from `first` to `end` after the other, until it
// answers false, and meets the interrupt between them. Nothing may allocate meanwhile.
template <class T, class Visit>
bool scal_in_stretches(const slot& array, element_type wanted, word first, word end, Visit&& visit) {
    scal_source source(array, wanted, first);
    for (word at = first, n; at < end; at += n) {
        ws_meet_interrupt();
        n = std::min(scal_source::stretch, end - at);
        if (!visit(static_cast<const T*>(source.items(at, n)), at, n)) return false;
    }
    return true;
}

void scal_convert_argument(slot& s, element_type wanted); // the whole array

} // namespace zalvor
