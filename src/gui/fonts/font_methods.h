// Measuring text in an object's font, and letting the user choose a font.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

// The value of FontObj, FontList or TextSize. Empty: FontObj names a Font, or is not set; what is recorded counts then.
held win_font_value(const property_request& wanted);
void win_get_text_size(method_call& call);
void win_choose_font(method_call& call);

} // namespace zalvor
