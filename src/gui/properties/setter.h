// The form of every property's value: how it is parsed into a description, and how it reads back.
#pragma once

#include "gui/properties/values/gui_desc.h"

namespace zalvor {

// Parses the value, which it may change or take out of the slot, and marks the property as given.
void gui_set_property(gui_desc& desc, prop::code code, slot& value);

// A property lies in gui_settings, or is kept as an array, or its object has to work it out.
enum class property_home { settings, array, none };
property_home gui_home_of(prop::code code, gui_class of);

// What lies in gui_settings. Some arrays have a part there too, such as the mode of a Picture: copy for every property.
void gui_copy_setting(prop::code code, const gui_settings& from, gui_settings& to);
held gui_setting_value(prop::code code, const gui_settings& of); // empty for other properties

// For arrays: from what the description kept, which may be nothing, to what ⎕WG answers.
void gui_show_kept(prop::code code, gui_class of, slot& value);
held gui_unset_value(prop::code code, gui_class of); // the answer where nothing was kept

} // namespace zalvor
