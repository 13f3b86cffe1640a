// What a ToolControl and a CoolBar share: they are edge bars that take part in docking.
#pragma once

#include "gui/bars/edge_bars.h"
#include "gui/docking/dock_objects.h"

namespace zalvor {

inline constexpr class_routines docked_bar_routines = ctl_edge_bar_on(docking_routines);

} // namespace zalvor
