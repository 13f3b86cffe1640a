// Form: a window of its own on the desktop.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines form_routines;

} // namespace zalvor
