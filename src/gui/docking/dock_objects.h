// Objects in the docking layer: Dockable, DockChildren and their kin, and the events from DockStart to DockCancel.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines docking_routines; // for each class that has one of those properties

void gui_restore_docked(object_number object); // one that has come back without its place in a layout gets another

} // namespace zalvor
