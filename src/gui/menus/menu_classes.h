// The classes MenuBar, Menu, MenuItem and Separator. An entry's position is its place among its parent's children.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines menu_bar_routines, menu_routines, menu_item_routines, separator_routines;

} // namespace zalvor
