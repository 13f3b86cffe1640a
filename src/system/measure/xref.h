// The cross reference of the heap: the words of each block, and which blocks refer to which.
#pragma once

#include "codes/action.h"

namespace zalvor {

action xref_workspace(); // 20⌶

} // namespace zalvor
