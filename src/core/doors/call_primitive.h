// A primitive as a function of C++, for code that runs inside another one.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

namespace zalvor {

// What the primitive answers; without a left argument when that is empty. It must run no APL code. The registers keep
// what they have, also after an error.
held exec_call_primitive(handler primitive, held left, held right);

} // namespace zalvor
