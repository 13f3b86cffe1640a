// Whole arrays for native code, as ⎕NA's types A and Z pass them: a block that begins with the address of the array's
// serialised form. At first that follows in the same block; a function may put another address there. Z has a header
// before the form.
#pragma once

#include "memory/regs.h"
#include "native/na_convert.h"

namespace zalvor {

word na_whole_size(na_type form, slot& value);
void na_whole_write(na_type form, slot& value, na_bytes block);
void na_whole_prepare(na_bytes block); // for output only

void* na_whole_address(na_bytes block);
bool na_whole_is_foreign(na_bytes block); // the array lies in memory of the library's own
void na_whole_read(na_type form, slot& into, na_bytes block);

} // namespace zalvor
