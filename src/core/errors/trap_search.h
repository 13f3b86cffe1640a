// What is asked about traps outside the handling of an error; the search itself is declared with the executor.
#pragma once

#include "codes/err.h"

namespace zalvor {

bool evt_trap_in_force();                        // ⎕TRAP has items, or an outer one that a local ⎕TRAP hides
bool evt_traps_may_take(const apl_error& error); // false: the settings or trap_spares_interrupts forbid it

// Whether any ⎕TRAP on the stack is set for this error, also one that trap_search doesn't reach, since foreign code has
// called APL in between. The error then leaves through that code, and is trapped where APL had called it.
bool evt_trap_awaits(std::uint32_t number);

// While this is set no trap takes an interrupt. The running code has trapped one and still goes on, though the session
// is to end, or the caller for whom it runs has gone.
inline volatile bool trap_spares_interrupts = false;

} // namespace zalvor
