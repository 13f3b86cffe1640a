// From a control that is switched off, hidden or erased the user goes on in the next one that takes what he types,
// unless it is back by then, or made anew under its name.
//
// He types Ellen into the field f.a. At the E its callback does f.a.Active←0, and a moment later f.a.Active←1: the rest
// goes into f.a as well. If the callback leaves f.a switched off, Tab leads from there to the next field.
#pragma once

#include "gui/objects/object.h"

#include <optional>

namespace zalvor {

enum class place_id : std::uint32_t; // where the user has clicked or come to: see typed_ahead.h

void evt_note_loss(object_number leaving); // before it is switched off, hidden or erased
void evt_note_focus(object_number gained); // the user is there now
void evt_note_press(object_number button); // a push button, before its callback runs
void evt_give_back_focus();                // to a lost control that is back
bool evt_has_lost_control();               // in some form
bool evt_has_lost_field(object_number form);
object_number evt_lost_control(object_number form);      // 0: there is none, or it has been erased
object_number evt_lost_by_change_of(object_number form); // the field whose Change took the control; 0: no Change did

// A push button that has gone once it was pressed, or was made anew. He types on in the next field that the press has
// changed or brought. If it has only filled some, he reads these, and an empty one that comes before them is next. If
// it has changed only what he can't type into, that asks him something, and he answers in the next empty one; if it has
// changed nothing, he goes on where he was.
struct lost_push_button {
    object_number next;         // that field, in the order of Tab; 0: none
    object_number typed_before; // where he was; 0: nowhere
    bool has_changed_any_field; // also one that is only shown
    char32_t pressed_by;        // this letter; 0: by none
};
std::optional<lost_push_button> evt_lost_push_button(object_number holder); // of the focus in its form

// What he types waits a moment for a field that he can't know to be away, or behind which no other lies.
// `holder` is what has the focus in its form meanwhile.
bool evt_awaits_lost_field(object_number holder);
bool evt_is_typed_blindly(object_number holder); // he typed the key that is handled now before he could see the loss
double evt_seconds_for_lost_field();             // negative: nobody waits for one

// `anew` is a form that a callback has made while it handled this act of his. If the act was a key, and the callback
// has erased the form that he typed in, he goes on in the control of the same name.
void evt_go_on_where_interrupted(object_number anew, place_id act);
bool evt_user_has_left(); // for another program, as far as one can tell

void evt_forget_lost_controls(); // the workspace is another one

} // namespace zalvor
