// Fonts as other programs get them: objects with the properties Name, Size in points, Bold, Italic, Underline,
// Strikethrough, Weight and Charset.
#pragma once

#include "memory/regs.h"

struct zalvor_object;

namespace zalvor {

zalvor_object* com_new_font(slot& value);    // of a Font's name or reference, or of a description; with one reference
held com_font_to_array(zalvor_object* font); // one reference; the empty vector: it is none

} // namespace zalvor
