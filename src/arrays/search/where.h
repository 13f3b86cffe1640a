// Where the true items of an array are.
#pragma once

#include "codes/action.h"

namespace zalvor {

action prim_where(); // ⍸⍵

} // namespace zalvor
