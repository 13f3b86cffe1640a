// Where a pattern begins inside an array.
#pragma once

#include "codes/action.h"

namespace zalvor {

action prim_find(); // ⍺⍷⍵

} // namespace zalvor
