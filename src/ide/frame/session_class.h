// The session's frame: a form that is called ⎕SE. Its menus, bars and fields are ordinary objects; between them lies
// the session's text, and beside that whatever is docked.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines session_routines;

// ⎕SE becomes an object, unless it is one. False: no window can be made.
bool swin_create_session_frame();
void swin_first_show_session(); // as the program starts: with its icon, at its place and size, with the focus

} // namespace zalvor
