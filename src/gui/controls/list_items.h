// Items, SelItems and Index of whatever shows a list of texts.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines item_routines; // on top of window_routines. The object's window must be a list_control

// These show in the control what the object's record has. Items that are to be sorted become sorted in the record, too.
void text_set_list_items(object_number object);
void text_set_selitems(object_number object);

} // namespace zalvor
