// What TreeView and ListView share: the selection, states, pictures, mouse events and tips of their items.
#pragma once

#include "gui/objects/class_routines.h"
#include "parts/views/view_input.h"

#include <functional>

namespace zalvor {

extern const class_routines view_routines; // for objects whose windows have a view_control

view_control& lvtv_control(object_number view);
view_options lvtv_options(object_number view);
std::vector<image> lvtv_pictures(object_number view, prop::code of_image_lists, word which = 0);

std::vector<int> lvtv_stored_ints(object_number view, prop::code code);
void lvtv_store_ints(object_number view, prop::code code, const std::vector<int>& numbers);

// If the view has `count` items already, and at least half of them keep their labels, the other labels are changed in
// their place. False: nothing was done.
bool lvtv_change_labels(object_number view, int count, const std::function<const std::u32string&(int)>& label);

// The number in the first parameter of a method or an event, counted from 0.
int lvtv_given_index(const method_call& call); // as given: there may be no such item
int lvtv_given_item(const method_call& call);  // no_item if there is none
constexpr int nothing_done = -1;               // the outcome of a method that could do nothing

// The lowest part of both procedures: the control gets the input, and what it means raises the item's events.
reply lvtv_procedure(object_number view, message& m);
void text_item_label_edited(object_number view, int item, std::u32string_view text); // sets the label, in Items too

} // namespace zalvor
