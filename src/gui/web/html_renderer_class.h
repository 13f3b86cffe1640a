// HTMLRenderer: a web page, in a window of its own or with AsChild in its parent's. The object's window is a plain
// container, and the page fills it.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines html_renderer_routines;

} // namespace zalvor
