// Where the user goes on: in the form that his act has opened, or where he was before a dialog.
#pragma once

#include "gui/objects/object.h"

#include <span>

namespace zalvor {

bool evt_can_come_forward(const gui_record& record);

void evt_form_opens(object_number form); // it is about to be shown
void evt_lead_user_on();                 // to the latest of those; one that a ⎕DQ still disables has its turn later

// As a ⎕DQ begins for these objects: the window that the user returns to when it has ended.
window_id evt_focus_before(std::span<const object_number> dialog);
void evt_return_later(window_id focus); // the ⎕DQ has ended, and this is what evt_focus_before gave
// A ⎕SR has ended, and its program runs on. There may be another one soon, so the user stays until somebody else waits
// for him: what he types meanwhile is for that.
inline bool evt_next_read_may_come = false;
// Now he returns there, or to what he has clicked on since. False: no window had to become active.
bool ide_restore_pending_focus();

void evt_forget_where_user_goes(); // the workspace is another one

} // namespace zalvor
