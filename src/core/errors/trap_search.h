// What is asked about traps outside the handling of an error; the search itself is declared with the executor.
#pragma once

#include <cstdint>

namespace zalvor {

bool evt_trap_in_force(); // ⎕TRAP has items, here or where a local one hides it

// While the expression of a ⎕TRAP runs, up to its end or its branch, it may use the room that is kept for errors: it
// can only make some if it finds some.
void evt_set_trap_room(bool given);

// After a search that found nothing: whoever has called from outside hears of the error, and a trap takes it there.
bool evt_trap_awaits(std::uint32_t number);

} // namespace zalvor
