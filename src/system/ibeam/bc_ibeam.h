// 400⌶: compiles functions, lists and removes their bytecode, and sets when they are compiled unasked.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

namespace zalvor {

action bc_ibeam();
held bc_list(const slot& function); // its bytecode as text

} // namespace zalvor
