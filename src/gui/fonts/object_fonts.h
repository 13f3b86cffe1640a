// The font that an object uses: its FontObj, or that of a parent. The core gives it to the object's window whenever it
// changes, and then calls the class's `font_changed`.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/drawing/font.h"

namespace zalvor {

font win_object_font(object_number object);   // null: the usual one
font win_font_or_usual(object_number object); // never null: LIMIT ERROR without Qt

void win_give_font(object_number made); // to a new object, if it or a parent has a FontObj
void win_apply_font(object_number object);
void win_set_fontobj(object_number object);             // it may have another now, as may children that inherit it
void win_refresh_font_users(object_number font_object); // it is new, has changed or is dying
// If its FontObj describes a font: the description of the one that was found. Empty: it names a Font, or isn't set.
held win_get_fontobj(object_number object);

} // namespace zalvor
