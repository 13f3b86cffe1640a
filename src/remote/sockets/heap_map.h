// A map of the heap for a viewer that listens at 'host:port': where each block lies, and whether it is in use.
#pragma once

#include "codes/action.h"

namespace zalvor {

action ibeam_heap_map(); // 1: all of it was sent

} // namespace zalvor
