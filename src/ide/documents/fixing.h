// A text becomes what it stands for: a function, a script, an array.
#pragma once

#include "ide/documents/document.h"
#include "session/keys/key_commands.h"

namespace zalvor {

// True: it has been fixed, or there was nothing to fix. False: it could not be, and the user knows why.
bool ed_fix_object(document& shown, key_code command);

// A fix either reads the whole script anew, so that its statements run, or replaces its functions alone. The user has
// set which of them is usual; two commands do the opposite.
bool ed_fixes_whole_script(const document& shown, key_code command);

// Whether a fix gives the variables of a namespace their first values again.
bool ed_fix_drops_values(const document& shown);

} // namespace zalvor
