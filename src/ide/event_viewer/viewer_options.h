// What the Event Viewer records: which events, and of which objects.
#pragma once

#include "platform/windows/window.h"

namespace zalvor {

void spy_options_show(window_id viewer);
void spy_find_object(); // a dialog that tells about the object that the user points at

} // namespace zalvor
