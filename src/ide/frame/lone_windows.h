// The program as an editor of one file, or as an explorer of a workspace. The session runs all the same, since it
// serves their commands, but its window stays hidden; and it ends with them.
#pragma once

#include "codes/event.h"

namespace zalvor {

void swin_open_lone_window(); // that the command line asks for
void swin_lone_window_event(ws_event event);

} // namespace zalvor
