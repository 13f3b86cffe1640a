// What a traced line shows: the function, the line, and its value or where it branches.
#pragma once

#include "memory/regs.h"

namespace zalvor {

void io_show_trace(slot& value);
void io_show_trace_branch(std::int64_t target);

} // namespace zalvor
