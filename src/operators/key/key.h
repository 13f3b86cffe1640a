// f⌸.
#pragma once

#include "memory/regs.h"

namespace zalvor {

bool op_key_knows(held operand); // one like {≢⍵} or {+⌿⍵}, which op_key_begin needn't call for simple arguments

// f⌸ of the arguments in their registers. True: the result is in its register. False: f is to be called with each item
// of the left register, a key, and its neighbour in the right one, the cells with that key or their positions. The
// answers are then to be mixed.
bool op_key_begin(held operand);

} // namespace zalvor
