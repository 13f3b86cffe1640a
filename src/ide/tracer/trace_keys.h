// What keys and tools do in a window that shows a call: go on in steps, skip lines, leave the function, mend it.
#pragma once

#include "ide/documents/document.h"
#include "session/keys/key_commands.h"

namespace zalvor {

constexpr key_code step_over_key = keycmd::function_key_0 - 10; // F10: while the function is edited Enter can't step

bool ed_trace_key_command(document& shown, key_code code); // false: the key does the same as in any text

// Such a key in the session's log: suspended functions go on, or Trace on a blank line shows their calls. False: the
// log has to take the key.
bool ed_trace_log_key(key_code code);

} // namespace zalvor
