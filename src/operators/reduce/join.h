// ,/ ⍪/ and ,[k]/ in one go: the result is made once, at its final size.
#pragma once

#include "operators/reduce/fold.h"

namespace zalvor {

// From the right register to the result register, along an axis of at least two items. False for other operands, and
// where the items don't plainly fit together: catenation pair by pair then raises their rank or finds the fault.
bool op_join(held operand, const axis_layout& l, unsigned axis);

// As op_join does, {⍺,',',⍵}/ of a nested vector: the constant stands between its items.
bool op_join_with_constant(held operand);

// n,/ of a simple array, for at least one window.
void op_join_windows(unsigned axis, word size, bool backwards);

} // namespace zalvor
