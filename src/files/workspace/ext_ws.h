// External workspaces: files that are mapped, not read, so that many processes share one copy of their arrays and code.
// Only pockets without pointers are used where they lie; what holds them is moved into the workspace. The collector
// therefore never has to look outside.
#pragma once

#include "codes/action.h"
#include "codes/event.h"

namespace zalvor {

action xws_ibeam_8666(); // 8666⌶'shelf' 'books' loads these in place of all that were loaded; ⎕NULL only unloads
action xws_ibeam_8668(); // the same, but one workspace may be named twice
action xws_save();       // 8667 and 8669, alike: 8667⌶3 'shelf' writes one, to be mapped at the third of 8 places
action xws_ibeam_8659(); // which are loaded, their names, their pages

void xws_workspace_event(ws_event event);

} // namespace zalvor
