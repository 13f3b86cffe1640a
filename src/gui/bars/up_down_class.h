// The class UpDown: two arrows that step a number between its Limits.
#pragma once

#include "gui/objects/class_routines.h"

#include <optional>

namespace zalvor {

extern const class_routines up_down_routines;

// For Spinners too. Raises Spin; unless a callback is to decide, it gives the new value, which is yet to be set.
std::optional<double> spin_delta(object_number object, double steps);
double spin_steps_after(const gui_settings& of, double seconds_held); // they grow while an arrow is held

} // namespace zalvor
