// Items, SelItems and Index of whatever shows a list of texts.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines item_routines; // above those of any window, which must be a list_control

// From the record. Items that are to be sorted are so there too.
void text_set_list_items(object_number object);
void text_set_selitems(object_number object);

} // namespace zalvor
