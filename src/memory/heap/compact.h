// The sliding collector: frees what nothing refers to, packs the heap, recounts references, makes room.
#pragma once

#include "memory/heap/memory1.h"

namespace zalvor {

void ws_compact(std::int64_t request_words, std::int64_t extra_words); // -1: default; WS FULL when it cannot be
bool ws_sweep_unreachable();
word ws_count_unreachable();
void ws_squeeze_pass();

extern std::uint32_t ws_compactions, ws_freed_passes;

} // namespace zalvor
