// What the session adds to its own menus as they open: the latest workspaces behind whatever loads one, the open texts
// and the docked tools behind whatever closes them all. And each entry looks as its command can be used now.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

void swin_serve_menus(window_id frame);

} // namespace zalvor
