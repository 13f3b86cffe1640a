// TCPSocket as a class of objects: its properties and methods, and what its events do by default. It has no window.
#pragma once

#include "gui/objects/class_routines.h"

namespace zalvor {

extern const class_routines tcp_routines;

} // namespace zalvor
