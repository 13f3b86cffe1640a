// Between an array and its items: mix, split, first, enclose with axes, nest.
#pragma once

#include "core/action.h"

namespace zalvor {

action prim_enclose_axis();

} // namespace zalvor
