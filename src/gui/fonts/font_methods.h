// Measuring text in an object's font, and letting the user choose a font.
#pragma once

#include "gui/objects/object.h"

namespace zalvor {

struct method_call;

held win_text_size_property(object_number object, const slot& arguments); // a text, and perhaps a Font
void win_get_text_size(method_call& call);
void win_choose_font(method_call& call);

} // namespace zalvor
