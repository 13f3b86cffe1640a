// The documents of an MDIClient: which of them is active.
#pragma once

#include "gui/objects/object.h"

namespace zalvor {

object_number gui_mdi_active_child(object_number client);                     // 0: none, or that is no MDIClient
void gui_mdi_note_active_child(object_number client, object_number document); // no window changes, no event comes

} // namespace zalvor
