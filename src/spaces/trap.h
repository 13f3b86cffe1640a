// The value of ⎕TRAP while it is localised: kept in a pair with the ⎕DMX of that time.
#pragma once

#include "memory/regs.h"
#include "spaces/thread.h"

namespace zalvor {

void trap_save_for_block(); // the slot of ⎕TRAP holds such a pair afterwards
void trap_restore_saved(held& pair);

// Does work that ends traps, without letting them put an older ⎕DMX back.
template <class Work> void trap_keeping_diagnostics(Work&& work) {
    temp_entry description{pock_share(thr_running()->diagnostics)};
    work();
    std::swap(thr_running()->diagnostics, description.value);
}

// While the expression of a ⎕TRAP runs, up to its end or its branch, it may use the room that is kept for errors: it
// can only make some if it finds some.
void evt_set_trap_room(bool given);

void trap_validate_spec(); // of ⎕TRAP←: reg.right in, reg.work out
held trap_default_value();

} // namespace zalvor
