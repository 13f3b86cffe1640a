// What a clear workspace holds before any APL code runs.
#pragma once

#include "memory/regs.h"

namespace zalvor {

void ws_init_workspace();
void ws_clear_workspace();
} // namespace zalvor
