// The session's frame: a form that is called ⎕SE. Its menus, bars and fields are ordinary objects; between them lies
// the session's text, and beside that whatever is docked.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines session_routines;

window_id swin_session_frame();              // none: the session has no window
window_id swin_session_window();             // its text
void swin_escape_leads_back(window_id tool); // to that text, from a tool that has no use for the key

// ⎕SE becomes an object, unless it is one, and shows. False: no window can be made.
bool swin_create_session_frame();
void swin_first_show_session();

} // namespace zalvor
