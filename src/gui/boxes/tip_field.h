// The TipField: the small window below the pointer that shows the Tip of an object whose TipObj it is. The mouse does
// not notice it, so a click reaches what lies beneath.
#pragma once

#include "gui/objects/class_routines.h"

#include <string>

namespace zalvor {

extern const class_routines tip_field_routines;

void tip_show(object_number field, point pointer,
              std::u32string_view text); // in place of any other; not if it is empty
void tip_hide();

} // namespace zalvor
