// Deal: different random numbers.
#pragma once

#include "codes/action.h"

namespace zalvor {

action prim_deal(); // ⍺?⍵

} // namespace zalvor
