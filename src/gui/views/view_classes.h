// TreeView and ListView.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines tree_view_routines, list_view_routines;

} // namespace zalvor
