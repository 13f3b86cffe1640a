// Form: a window of its own on the desktop.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines form_routines;

void gui_refresh_form_icons(); // the Root has another icon, which Forms without their own show

} // namespace zalvor
