// What keys that are typed in the session's log do beyond it: they open what stands under the cursor, or go to another
// window.
#pragma once

#include "session/keys/key_commands.h"

namespace zalvor {

bool ed_log_key(key_code code); // false: it is about the log's own text

} // namespace zalvor
