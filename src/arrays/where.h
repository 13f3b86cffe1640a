// Where the true items of an array are.
#pragma once

#include "core/action.h"

namespace zalvor {

action prim_where(); // ⍸⍵

} // namespace zalvor
