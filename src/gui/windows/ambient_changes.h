// An ActiveXControl takes colours and font from what it lies on. When these change it raises AmbientChanged, and
// follows unless a callback refuses.
#pragma once

#include "gui/objects/object.h"

namespace zalvor {

enum class ambient : std::int32_t { back_colour = -701, font = -703, fore_colour = -704 }; // programs see these

object_number ocx_site_of(object_number control); // what it lies on; 0: it is no ActiveXControl

void ocx_tell_controls_on(object_number site, ambient changed);
void ocx_ambient_changed(object_number control, ambient changed);
void ocx_ambient_apply(object_number control, ambient changed); // what the event does by default

} // namespace zalvor
