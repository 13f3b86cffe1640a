// ⍺⍸⍵: in which interval of a sorted list each cell lies.
#pragma once

#include "codes/action.h"

namespace zalvor {

action prim_interval_index();

} // namespace zalvor
