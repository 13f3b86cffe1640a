// The interpreter measures itself. After 9400⌶1, 3 1000⍎'+/⍳9' takes three samples of a thousand runs each, and answers
// how many ticks of the clock each sample took. 3 1000(9401⌶)'+/⍳9' does the same for the tokeniser alone.
#pragma once

#include "codes/action.h"

namespace zalvor {

extern bool si_timing_mode; // the next ⍎ with numbers on its left is si_timed_execute
action si_timed_execute();
action si_tokeniser_timing();

} // namespace zalvor
