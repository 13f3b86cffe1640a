// Objects in the docking layer: Dockable, DockChildren and their kin, and the events from DockStart to DockCancel.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines docking_routines; // for each class that has one of those properties

// clang-format off
namespace msg {
struct converting {};                                    // to an object that is about to get another class
struct band_at { point on_screen; object_number band; }; // to a CoolBar: its band there; 0: none
struct inside_wanted { extent is; };                     // to a band: what its control needs
} // namespace msg
// clang-format on

void gui_restore_docked(object_number object); // one that has come back without its place in a layout gets another

} // namespace zalvor
