// What a clear workspace holds before any APL code runs.
#pragma once

#include "memory/regs.h"

namespace zalvor {

void ws_init_workspace();  // all but ⎕SE
void ws_init_stack();      // an empty one, and the session's thread; ws_init_workspace calls it
void ws_init_session();    // a new ⎕SE, and the defaults of the session's system variables
void ws_clear_workspace(); // the workspace and the session, and everybody is told: ws_event::cleared
} // namespace zalvor
