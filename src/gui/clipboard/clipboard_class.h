// The Clipboard. It keeps nothing: its properties are read from the desktop's clipboard, and what one ⎕WC or ⎕WS gives
// replaces that as a whole.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines clipboard_routines;

} // namespace zalvor
