// Deal: different random numbers.
#pragma once

#include "core/action.h"

namespace zalvor {

action prim_deal(); // ⍺?⍵

} // namespace zalvor
