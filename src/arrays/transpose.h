// Transpose.
#pragma once

#include "codes/action.h"

namespace zalvor {

// These three take the array in reg.right, which may be gone afterwards, and leave the transposed one in reg.result.
//
// Axis i of the right argument becomes axis `to[i]` of the result; several that go to one give a diagonal. RANK ERROR
// when a result axis is left out.
void prim_transpose_axes(const unsigned* to);
void prim_move_axes_last(unsigned first, unsigned count); // the others keep their order in front
void prim_move_last_axis_to(unsigned axis);

action prim_transpose();
action prim_transpose_dyadic();

} // namespace zalvor
