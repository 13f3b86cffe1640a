// A session that an editor on another machine, or another program here, can drive. The setting VIMO_INIT names the
// socket at which it listens; see docs/reference/session.md.
#pragma once

#include "codes/action.h"
#include "codes/event.h"

#include <string>

namespace zalvor {

// For a session that a remote editor has started: it has a log and no window, reads no standard input, and outlives its
// caller. False after a report: it cannot listen.
bool vimo_start_spawned();
void vimo_start_beside_window(); // if the user wants it
void vimo_on_ws_event(ws_event event);
void vimo_send_sys_error(const std::string& text); // the process breaks down

// Services of ⌶.
action vimo_ibeam_connected();  // 3501
action vimo_ibeam_link();       // 3502: starts and ends it, and names its socket
action vimo_ibeam_show_html();  // 3500
action vimo_ibeam_msgbox();     // 3503
action vimo_ibeam_user_token(); // 3504
// These try out messages without a caller: 3550, 3551, 3552 and 3554.
action vimo_ibeam_parse(), vimo_ibeam_fetch(), vimo_ibeam_build(), vimo_ibeam_raw_fields();

} // namespace zalvor
