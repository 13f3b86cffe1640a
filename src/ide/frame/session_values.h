// What ⎕WG tells of the session itself: its log, the line that is being typed, what the user looks at, and the objects
// through which programs follow its tools.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

held swin_session_value(const property_request& asked); // one reference; empty: it is a property like those of forms

} // namespace zalvor
