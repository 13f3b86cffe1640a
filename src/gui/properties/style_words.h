// Properties that choose among the styles of a control. Each owns some bits of one of the object's style words.
#pragma once

#include "gui/objects/gui_settings.h"
#include "memory/regs.h"

#include <string_view>

namespace zalvor {

// The value is a keyword, or 0 or 1; DOMAIN ERROR for one that the property doesn't know.
void win_style_property_set(gui_class of, prop::code code, const slot& value, gui_style_words& words);
held win_style_property_get(gui_class of, prop::code code, const gui_style_words& words);

// For a class's own use: the value of a property that is 0 or 1, and of one that is a keyword.
bool win_style_flag(const gui_settings& of, prop::code code);
std::u16string_view win_style_keyword(const gui_settings& of, prop::code code);
void win_style_set_flag(gui_settings& of, prop::code code, bool on);
void win_style_set_keyword(gui_settings& of, prop::code code, std::u16string_view keyword);

void win_style_property_copy(prop::code code, const gui_settings& from, gui_settings& to);

} // namespace zalvor
