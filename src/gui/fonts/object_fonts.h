// The font that an object uses: its FontObj, or that of a parent. The core gives it to the object's window whenever it
// changes, and then calls the class's `font_changed`.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/drawing/font.h"

namespace zalvor {

font win_object_font(object_number object);   // null: the usual one
font win_font_or_usual(object_number object); // never null: LIMIT ERROR without Qt

void win_give_font(object_number made); // if it has one
void win_apply_font(object_number object);
void win_set_fontobj(object_number object);             // it has another: so have the children that inherit it
void win_refresh_font_users(object_number font_object); // it is new, has changed or is dying
held win_get_fontobj(object_number object);             // a description, as the font came out; else empty

} // namespace zalvor
