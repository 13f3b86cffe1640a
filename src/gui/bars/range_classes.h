// The classes Scroll, TrackBar and ProgressBar. Limits and Thumb stand in the record, and the control follows it.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines scroll_routines, track_bar_routines, progress_bar_routines;

} // namespace zalvor
