// What a Calendar shares with the one that a DateTimePicker drops down.
#pragma once

#include "gui/objects/class_routines.h"
#include "parts/dates/month_view.h"

namespace zalvor {

extern const class_routines any_calendar_routines; // above those of any window

month_options ctl_calendar_options(object_number object); // as its properties say
day_range ctl_calendar_allowed_days(const gui_settings& of);

} // namespace zalvor
