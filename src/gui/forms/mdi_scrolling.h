// An MDIClient has scroll bars while a document reaches beyond its edges. They lie over its inside, so that no place
// or size depends on them. Scrolling moves the documents; icons stay in sight.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/controls/controls.h"

namespace zalvor {

void gui_mdi_update_bars(object_number client); // nothing for another kind of object
void gui_mdi_scroll(object_number client, const msg::scrolled& asked);

} // namespace zalvor
