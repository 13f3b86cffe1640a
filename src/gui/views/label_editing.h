// The label of a view's item is edited in a field laid over it. A second, slow click on the selected item begins that;
// Enter or leaving the field ends it, and Escape ends it with the text as it was.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/view_controls.h"

namespace zalvor {

void lvtv_edit_label(object_number view, int item); // nothing for no_item
void lvtv_abandon_editing(object_number view);      // without an event: the items get other numbers
void text_item_label_edited(object_number view, int item, std::u32string_view text); // in Items too

// From the view's procedure; the first before the control has seen the press.
void lvtv_note_press(object_number view, const view_hit& hit, const msg::mouse_down& press);
void lvtv_note_release(object_number view, const view_hit& hit);
reply lvtv_editing_procedure(object_number view, message& m);

} // namespace zalvor
