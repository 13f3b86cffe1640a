// Address ranges for heaps: reserved once, committed as the heap grows, given back as it shrinks.
#pragma once

#include <cstddef>
#include <cstdint>

namespace zalvor {

extern std::uint64_t ws_size;           // bytes of the workspace: MAXWS, or what could be had; 0: as much as there is
extern std::uint64_t ws_preferred_base; // where it is to lie if there is room; 0: anywhere

std::uint8_t* ws_reserve_workspace();
// Of the workspace, from its start; what lies above is given back. Considerate growth leaves memory to everybody else.
enum class region_growth { considerate, needed };
bool ws_region_commit(std::uint64_t bytes, region_growth kind = region_growth::considerate);
[[noreturn]] void ws_reserve_failed();

// Stress mode: a second range takes the workspace's place, committed to the same extent; then the old one is hidden.
std::uint8_t* ws_region_open_next();
void ws_region_hide_previous();

bool ws_may_grow_by(std::uint64_t words); // without a collection: for what only serves speed
bool ws_reserve_is_open();                // see ws_reserve

// In a full workspace code can make room only if it finds some. So half of what ws_reserve keeps is lent to the
// expression of a ⎕TRAP, and to a typed line that only frees memory. The other half stays for their errors.
void ws_lend_room_to_code(bool lent); // false: it is taken back, which may pack the heap
bool ws_code_has_room();              // it is lent

} // namespace zalvor
