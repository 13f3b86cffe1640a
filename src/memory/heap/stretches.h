// For loops over items that may be very many.
#pragma once

#include "memory/heap/long_work.h"

#include <algorithm>

namespace zalvor {

// Calls step(start, end) for one stretch of the items after the other, with a look at windows and the interrupt
// between.
template <class Step> void ws_in_stretches(word count, Step&& step) {
    constexpr word stretch = 1 << 20; // some milliseconds
    for (word start = 0; start < count; start += stretch) {
        ws_work_on();
        step(start, std::min(start + stretch, count));
    }
}

template <class Item> void ws_fill(Item* to, word count, Item item) {
    ws_in_stretches(count, [&](word start, word end) {
        if (item == Item()) // the quickest way is for zeros alone
            std::fill(to + start, to + end, Item());
        else
            std::fill(to + start, to + end, item);
    });
}

// So many equal items at the end of a vector or string.
template <class Items> void ws_append(Items& to, word count, typename Items::value_type item) {
    to.reserve(to.size() + count);
    ws_in_stretches(count, [&](word start, word end) { to.resize(to.size() + (end - start), item); });
}

} // namespace zalvor
