// The workspace explorer: a tree of namespaces, and beside it what the chosen one holds, as a list or in an editor.
#pragma once

#include "codes/event.h"
#include "platform/windows/message.h"

namespace zalvor {

void expl_install(); // the session has a frame: from now on it can be opened there
void expl_show();
window_id expl_window();                    // none: it is closed
window_id expl_create_in(window_id parent); // without a session's frame; none: it is open already

void expl_workspace_event(ws_event event);

} // namespace zalvor
