// f⌸.
#pragma once

#include "memory/regs.h"

namespace zalvor {

bool op_key_knows(held operand); // what it gives is known without calling it, for simple arguments at least

// f⌸ of the arguments in their registers. True: its result is there. Otherwise the keys are in the left register and
// what each has marked in the right one: f is to meet their items, and its answers are to be mixed.
bool op_key_begin(held operand);

} // namespace zalvor
