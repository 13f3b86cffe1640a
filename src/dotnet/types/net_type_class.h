// NetType: a namespace that describes a type of .NET, or an instance of a class that is one.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines net_type_routines;

} // namespace zalvor
