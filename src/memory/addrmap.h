// Remembers, while a value graph is walked, which pockets were met and what stands for them.
#pragma once

#include "memory/regs.h"

namespace zalvor {

using addr_transform = void (*)(slot& s);   // may replace the value that stands for the pocket
std::int64_t pock_addr_map_lookup(addr_transform transform, slot& s);   // age of the entry, or -1 when it is new
void pock_addr_map_clear();

} // namespace zalvor
