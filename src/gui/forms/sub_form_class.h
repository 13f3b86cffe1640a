// SubForm: a form inside another window, with a frame that we draw. In an MDIClient it is a document window.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines sub_form_routines;

} // namespace zalvor
