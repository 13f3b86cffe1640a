// What the rest of the GUI tells a PropertySheet and asks of it.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/message.h"

namespace zalvor {

void ppage_note_change(object_number control); // the user has changed it; nothing unless it lies on a PropertyPage

// The keys that lead from a page to the sheet's tabs and buttons, and those that work them. False: it is none of these.
bool psheet_filter_message(object_number with_focus, const msg::key_down& press);

} // namespace zalvor
