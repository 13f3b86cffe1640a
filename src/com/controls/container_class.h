// The class ActiveXContainer: what an ActiveXControl sees of the form that shows it, its property Container.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines active_x_container_routines;

held ocx_container_property(object_number control); // one reference; the same object as long as it lives

} // namespace zalvor
