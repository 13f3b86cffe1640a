// How deep arrays are nested.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

namespace zalvor {

std::int64_t prim_depth(held value); // negative when items differ in depth
action prim_depth_monadic();         // ≡

} // namespace zalvor
