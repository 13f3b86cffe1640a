// ⎕MAP: a file as an array, without reading it. And the services that put other arrays outside the workspace.
#pragma once

#include "codes/action.h"
#include "codes/event.h"

namespace zalvor {

action map_sysfn();
action map_anonymous();    // zeros of the type and shape in ⍺
action map_list_names();   // of the mapped files
action pock_externalise(); // the same value, its simple arrays no longer taking room in the workspace

void map_ws_event(ws_event event);

} // namespace zalvor
