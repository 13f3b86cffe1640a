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
bool evt_user_has_left(); // for another program, as far as one can tell

// From a control that is switched off, hidden or erased the user goes on in the next one that takes what he types,
// unless it is back by then, or made anew under its name.
void evt_note_loss(object_number leaving); // about to be
void evt_note_focus(object_number gained);
void evt_give_back_focus();
bool evt_has_lost_control(); // in some form
bool evt_has_lost_field(object_number form);
object_number evt_lost_control(object_number form);      // 0: there is none, or it has been erased
object_number evt_lost_by_change_of(object_number form); // the field that he comes from; 0: it was no Change

// What he types waits a moment for a field that he can't know to be away, or behind which no other lies.
bool evt_awaits_lost_field(object_number holder); // of the field; it has the focus now
bool evt_is_typed_blindly(object_number holder);  // the key that has its turn: before he can have seen the loss
double evt_seconds_for_lost_field();              // negative: nobody waits for one

void evt_forget_where_user_goes(); // the workspace is another one

} // namespace zalvor
