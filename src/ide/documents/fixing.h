// A text becomes what it stands for: a function, a script, an array.
#pragma once

#include "ide/documents/document.h"
#include "session/keys/key_commands.h"

namespace zalvor {

// True: it has been fixed, or there was nothing to fix. False: it could not be, and the user knows why.
// Names that the user has fixed by leaving a window, while a ⎕ED waits for it, are kept for its result.
bool ed_fix_object(document& shown, key_code command);
inline std::vector<std::u32string> ed_fixed_for_caller;

} // namespace zalvor
