// A text becomes what it stands for: a function, a script, an array.
#pragma once

#include "ide/documents/document.h"
#include "session/keys/key_commands.h"

namespace zalvor {

// True: it has been fixed, or there was nothing to fix. False: it could not be, and the user knows why.
bool ed_fix_object(document& shown, key_code command);

// A fix of a namespace either runs its statements anew or replaces its functions alone, as the user has set it; one
// command does the one, and another the other.
key_code ed_fix_that_keeps_values(const document& shown);

} // namespace zalvor
