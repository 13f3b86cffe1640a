// Stress mode: the heap moves to another address range and the old one becomes unreadable, so that whoever kept an
// address across an allocation faults at once.
#pragma once

namespace zalvor {

extern unsigned ws_stress_every;   // allocations between two moves; 0: off
void ws_stress_step();             // counts an allocation and moves the heap when it is time
void ws_stress_from_environment(); // ZALVOR_STRESS=n

} // namespace zalvor
