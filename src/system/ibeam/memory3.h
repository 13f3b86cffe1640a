// Statistics of the workspace heap, and the few things about it that can be tuned.
#pragma once

#include "codes/action.h"

namespace zalvor {

action ws_memory_stats(); // by code; with ⍺, their new values
action ws_compact_to();   // leaves ⍵ bytes free behind what lives

} // namespace zalvor
