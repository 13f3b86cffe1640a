// MDIClient: the part of a form in which SubForms lie as documents, one of them active.
#pragma once

#include "gui/objects/class_routines.h"
#include "platform/windows/message.h"

namespace zalvor {

extern const class_routines mdi_client_routines;

std::vector<object_number> gui_mdi_documents(object_number client); // the visible ones, from back to front

// These two do nothing for an object that is not in an MDIClient.
void gui_mdi_activate(object_number document); // it gets the focus too, if its form is the active one
void gui_mdi_pass_on(object_number document);  // it hides or goes: the next becomes active in its place

// Documents come back from a file in the order that they had, from front to back.
void gui_mdi_save_depth(object_number document);
bool gui_mdi_take_saved_depth(object_number document); // true: it is the foremost so far

// With Ctrl held in a document, F4 closes it and F6 or Tab goes to the next. False: the key has no such meaning here.
bool gui_mdi_key(object_number object, const msg::key_down& press);

void gui_fit_mdi_client(object_number form); // into what the bars leave, unless it was given a place
void gui_place_icon(object_number sub_form); // a minimised one: at its IconPosn, or in a free place at the bottom

} // namespace zalvor
