// What every program that runs the interpreter asks of the system's allocator.
#pragma once

#include <malloc.h>

namespace zalvor {

// Text and numbers on their way into the workspace pass through buffers. Those of a million items are kept for the
// next call: to give them back and have them cleared anew takes several times as long as the work itself.
inline void keep_buffers() {
    constexpr int largest_buffer = 32 << 20, most_kept = 64 << 20; // the allocator refuses more
    mallopt(M_MMAP_THRESHOLD, largest_buffer);
    mallopt(M_TRIM_THRESHOLD, most_kept);
}

} // namespace zalvor
