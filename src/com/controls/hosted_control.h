// OCXClass names a kind of control, and OCXControl is one in a form: 'F.c'⎕WC'Class'. Its names are the control's
// members. The kinds are the workspace's own: each has an ActiveXControl for its design, and an OCXControl shows a copy
// of that.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines ocx_class_routines, ocx_control_routines;

} // namespace zalvor
