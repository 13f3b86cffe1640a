// Address ranges for heaps: reserved once, committed as the heap grows, given back as it shrinks.
#pragma once

#include <cstddef>
#include <cstdint>

namespace zalvor {

extern std::uint64_t ws_size;             // bytes of the workspace: MAXWS, or what could be had
extern std::uint64_t ws_preferred_base;

std::uint8_t* ws_reserve_workspace();
bool ws_region_commit(std::uint64_t bytes);   // of the workspace, from its start
[[noreturn]] void ws_reserve_failed();

} // namespace zalvor
