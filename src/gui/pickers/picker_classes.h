// The classes with which the user picks a value: by arrows, in a calendar, from a palette, or in what a button opens.
#pragma once

#include "gui/objects/class_routines.h"

#include <optional>
#include <string>

namespace zalvor {

extern const class_routines spinner_routines, button_edit_routines;
extern const class_routines calendar_routines, date_time_picker_routines;
extern const class_routines color_button_routines;

// For a Grid, whose cells may hold anything.
void spin_set_from_value(object_number spinner, const slot& value);
bool spin_read_value(object_number spinner, slot& value); // false: the user has typed, and the text decides
std::optional<std::u32string> ctl_datetime_text(object_number picker, const slot& value); // nothing: it is no date
bool ctl_datetime_has_arrows(object_number picker);                                       // in place of a calendar

} // namespace zalvor
