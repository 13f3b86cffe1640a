// For loops over items that may be very many.
#pragma once

#include "memory/heap/memory1.h"

#include <algorithm>

namespace zalvor {

// Calls step(start, end) for one stretch of the items after the other, and meets the interrupt between them.
template <class Step> void ws_in_stretches(word count, Step&& step) {
    constexpr word stretch = 1 << 22; // some milliseconds
    for (word start = 0; start < count; start += stretch) {
        ws_meet_interrupt();
        step(start, std::min(start + stretch, count));
    }
}

} // namespace zalvor
