// ItemGroups and ItemGroupMetrics of a ListView.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines item_group_routines; // view_routines, and the groups; a ListView builds on these

void lv_toggle_group(object_number list, int group); // collapses or opens it, if its state allows that

} // namespace zalvor
