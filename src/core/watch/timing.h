// The interpreter measures itself. The left argument says how many samples, and how many runs for each; the answer is
// the ticks of the clock that each sample took.
#pragma once

#include "codes/action.h"

namespace zalvor {

extern bool si_timing_mode; // the next ⍎ with numbers on its left is si_timed_execute
action si_timed_execute();
action si_tokeniser_timing();

} // namespace zalvor
