// The SysTrayItem: an icon in the desktop's panel, with a tip, a menu and balloons. Without such a panel it shows
// nothing.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines tray_routines;

} // namespace zalvor
