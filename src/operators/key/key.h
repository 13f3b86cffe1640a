// f⌸.
#pragma once

#include "memory/regs.h"

namespace zalvor {

bool op_key_knows(held operand); // what it gives is known without calling it, for simple arguments at least

} // namespace zalvor
