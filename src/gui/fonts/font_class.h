// The class Font. Its properties read back as the font came out: the face that was chosen, the true height.
#pragma once

#include "gui/fonts/font_specs.h"
#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines font_routines;

font win_font_of(object_number font_object);                                      // null for any other object
void win_rebuild_font_object(object_number font_object, const font_spec& wanted); // and tells those who use it

} // namespace zalvor
