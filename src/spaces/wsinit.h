// What a clear workspace holds before any APL code runs.
#pragma once

#include "memory/regs.h"

namespace zalvor {

void ws_init_workspace();
void ws_init_stack();      // an empty one, and the session's thread
void ws_init_session();    // a new ⎕SE, and the defaults of the session's system variables
void ws_clear_workspace(); // and session
} // namespace zalvor
