// How variables, frames and events reach the form screens of ⎕SM and ⎕SR, which lie on a higher floor.
#pragma once

#include "codes/action.h"
#include "memory/pocket.h"

namespace zalvor {

constexpr unsigned screen_read_entry = 7; // entry type of the frame of a ⎕SR, an event_frame like that of a ⎕DQ

struct screen_routines {
    held (*assign_sm)();  // the value in reg.right as ⎕SM keeps it; without one, that of a clear workspace
    void (*sm_changed)(); // it has been assigned, or a function that localised it has returned
    void (*show_changes)();
    action (*read_step)();    // with the frame of a ⎕SR on top
    void (*read_abandoned)(); // that frame goes, whether or not the read has ended
};
extern const screen_routines screen_doors; // see program/tables/

} // namespace zalvor
