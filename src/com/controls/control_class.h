// The class ActiveXControl: a control made of others, for forms to show. Each OCXControl shows a copy of its own.
#pragma once

#include "gui/objects/class_routines.h"

#include <string>

namespace zalvor {

extern const class_routines active_x_control_routines;

object_number ocx_find_control_class(const std::u16string& name_or_id); // "zalvor.Name" or ClassID; 0: there is none

} // namespace zalvor
