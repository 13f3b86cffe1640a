// Find Objects: what is to be found, and below it the objects that were found so far.
#pragma once

#include "codes/event.h"
#include "platform/windows/message.h"

namespace zalvor {

window_id fobj_open(); // it is the only one; an open one comes forward
void fobj_workspace_event(ws_event event);

} // namespace zalvor
