// The label of a view's item is edited in a field laid over it. A second, slow click on the selected item begins that,
// or F2; Enter or leaving the field ends it, and Escape ends it with the text as it was.
#pragma once

#include "platform/windows/controls/view_controls.h"

namespace zalvor {

// clang-format off
namespace view_msg { // see view_input.h
struct label_asked { window_id from; int item; };                        // by the user. Non-zero: it is not edited
struct label_edited { window_id from; int item; std::u32string text; }; // non-zero: the receiver has seen to the label
} // namespace view_msg
// clang-format on

inline view_control& view_control_of(window_id view) { return *os_control<view_control>(view); }

void view_edit_label(window_id view, int item);  // nothing for no_item
void view_ask_to_edit(window_id view, int item); // edits the label, unless the receiver refuses
bool view_is_editing(window_id view);
void view_abandon_editing(window_id view); // without a message: the items get other numbers
// A program has put the items [first, end_now) in the place of [first, end_before). The field goes on with its item, or
// goes if that was one of those replaced.
void view_follow_items(window_id view, int first, int end_before, int end_now);

// From the view's procedure; the first before the control has seen the press.
void view_note_press(window_id view, const view_hit& hit, const msg::mouse_down& press);
void view_note_release(window_id view, const view_hit& hit);
reply view_editing_procedure(message& m);

} // namespace zalvor
