// The focus of any window: GotFocus and LostFocus, and the Change of a field that the user leaves.
#pragma once

#include "gui/objects/class_routines.h"
#include "platform/windows/message.h"

namespace zalvor {

extern const class_routines focus_routines;
reply swin_focus_procedure(object_number object, message& m);

bool swin_can_take_focus(object_number object);
bool swin_give_focus(object_number object);    // false: it cannot take it
bool swin_lead_to(object_number object);       // the same, and selects a field's text, as Tab does
void swin_keep_selection(object_number field); // for the next time: the program has chosen what is selected
void swin_note_work(object_number field);      // he has clicked there, or pressed a key
bool swin_is_toolbar_button(object_number object);
void swin_bring_forward(object_number object); // activates its window, as when a ⎕DQ begins to wait for it

void swin_note_change(object_number field);                       // the user has changed its text
void swin_forget_change(object_number field);                     // the program has given it another
void swin_report_change(object_number field, object_number next); // raises Change, if due; next: where the user goes

namespace msg {
struct value_chosen {}; // to its own window, for a Grid: the user has given it another value, but not by typing
struct command_key {};  // Enter, Escape or one such as F5 is about to have its effect
struct validate { // before Change, and when the focus goes. Other than 0: the text is bad, and no Change is raised.
    object_number next;
};
} // namespace msg

} // namespace zalvor
