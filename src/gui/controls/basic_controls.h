// The classes that most forms are made of.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines button_routines;
extern const class_routines label_routines, static_routines, group_routines; // which we draw ourselves
extern const class_routines list_routines, combo_routines, combo_ex_routines;

} // namespace zalvor
