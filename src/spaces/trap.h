// The value of ⎕TRAP while it is localised: kept in a pair with the ⎕DMX of that time.
#pragma once

#include "memory/regs.h"

namespace zalvor {

void trap_save_for_block(); // the slot of ⎕TRAP holds such a pair afterwards
void trap_restore_saved(held& pair);

void trap_validate_spec(); // of ⎕TRAP←: reg.right in, reg.work out
held trap_default_value();

} // namespace zalvor
