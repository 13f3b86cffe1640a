// The sliding collector: frees what nothing refers to, packs the heap, recounts references, makes room.
#pragma once

#include "memory/pocket.h"

#include <utility>

namespace zalvor {

constexpr std::int64_t usual_headroom = -1;
// Afterwards there is room for a block of `request_words`, or it is a WS FULL; and for up to `extra_words` more.
void ws_compact(std::int64_t request_words = 0, std::int64_t extra_words = usual_headroom);

// Set by whoever keeps values that it can read again: it is called once, before the next compaction or save.
inline void (*ws_forget_kept_values)() = nullptr;
inline void ws_drop_kept_values() {
    if (ws_forget_kept_values) std::exchange(ws_forget_kept_values, nullptr)();
}

inline std::int64_t (*ws_running_levels)() = nullptr; // how many calls of those that run stand inside each other

bool ws_sweep_unreachable(); // frees them, but moves nothing; false: there were none
word ws_count_unreachable(); // and frees none
void ws_squeeze_pass();      // simple arrays get their narrowest type

// How often the heap was compacted; how often that, or a sweep, has freed anything; how often APL code asked for
// it, with a size.
extern std::uint32_t ws_compactions, ws_freed_passes, ws_compactions_asked;

} // namespace zalvor
