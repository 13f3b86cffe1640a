// The SessionStatus object, by which programs read the Status window, write there and empty it.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines session_status_routines;

} // namespace zalvor
