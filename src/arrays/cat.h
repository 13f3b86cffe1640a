// Catenate and laminate.
#pragma once

#include "codes/action.h"

namespace zalvor {

// Joins the arrays in the argument registers along an axis of the result, counted from 0. Laminating, the axis is new.
void prim_catenate_axis(unsigned axis, bool laminate);

action prim_catenate();
action prim_catenate_first();

} // namespace zalvor
