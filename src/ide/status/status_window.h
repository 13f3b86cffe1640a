// The Status window: what the system reports about itself, in the colours of the chosen scheme. It is one of the
// session's dockable windows, and comes up by itself if the user wishes so.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

void ide_status_start();                       // the session has a frame: from now on reports go there
void ide_status_show();                        // where it was last
window_id ide_status_window();                 // none: it is closed
void ide_status_clear(bool confirm, bool all); // else what is selected
std::u32string ide_status_text();              // each line with its end
void ide_status_toggle_show_on_error();

} // namespace zalvor
