// Where the user goes on: in the form that his act has opened, or where he was before a dialog.
#pragma once

#include "gui/objects/object.h"

#include <span>

namespace zalvor {

bool evt_can_come_forward(const gui_record& record);

void evt_form_opens(object_number form); // it is about to be shown
void evt_lead_user_on();                 // to the latest of those; one that a ⎕DQ still disables has its turn later

window_id evt_focus_before(std::span<const object_number> dialog); // a ⎕DQ begins for that
void evt_return_later(window_id focus);                            // to where he was before the ⎕DQ that has ended
bool ide_restore_pending_focus();

void evt_forget_where_user_goes(); // the workspace is another one

} // namespace zalvor
