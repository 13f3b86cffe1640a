// StatusFields whose Style makes them show a piece of the interpreter's state, or a lock key. They are brought up to
// date after each line that is typed and whenever the interpreter waits; what is out of the ordinary shows in red.
#pragma once

#include "codes/event.h"
#include "gui/objects/object.h"

namespace zalvor {

void evt_update_status_field(object_number field); // and from now on, for as long as it has such a Style
void evt_refresh_status_fields();
void evt_status_ws_event(ws_event event);

} // namespace zalvor
