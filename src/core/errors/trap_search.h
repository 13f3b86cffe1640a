// What is asked about traps outside the handling of an error; the search itself is declared with the executor.
#pragma once

namespace zalvor {

bool evt_trap_in_force(); // ⎕TRAP has items, here or where a local one hides it

} // namespace zalvor
