// What is asked about traps outside the handling of an error; the search itself is declared with the executor.
#pragma once

#include "codes/err.h"

namespace zalvor {

bool evt_trap_in_force();                        // ⎕TRAP has items, here or where a local one hides it
bool evt_traps_may_take(const apl_error& error); // unless the settings spare it

// After a search that found nothing: whoever has called from outside hears of the error, and a trap takes it there.
bool evt_trap_awaits(std::uint32_t number);

// No trap takes an interrupt: what runs has trapped one already, and nobody waits for it any more.
inline volatile bool trap_spares_interrupts = false;

} // namespace zalvor
