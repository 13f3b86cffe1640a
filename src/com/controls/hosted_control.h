// OCXClass names a kind of control, and OCXControl is one in a form: 'F.c'⎕WC'Class'. Its names are the control's
// members.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines ocx_class_routines, ocx_control_routines;

} // namespace zalvor
