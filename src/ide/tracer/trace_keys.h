// What keys and tools do in a window that shows a call: go on in steps, skip lines, leave the function, mend it.
#pragma once

#include "ide/documents/document.h"
#include "session/keys/key_commands.h"

namespace zalvor {

constexpr key_code step_over_key = keycmd::function_key_0 - 10; // F10, where Enter begins a new line

bool ed_trace_key_command(document& shown, key_code code); // false: it is for any text

// In the session: goes on with what is suspended, and shows the stack when there is nothing to trace on a blank line.
// False: it is another key or line.
bool ed_trace_log_key(key_code code);

} // namespace zalvor
