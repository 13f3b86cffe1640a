// Cutting an array into pieces along one axis.
#pragma once

#include "codes/action.h"

namespace zalvor {

action prim_partition();           // ⍺⊆⍵: a piece begins where the left argument rises, and ends with a 0
action prim_partitioned_enclose(); // ⍺⊂⍵: so many pieces begin at each position. ⎕ML 3: partition

// reg.left⊂[axis]reg.right into reg.result, whatever ⎕ML. The axis counts from 0.
void prim_partitioned_enclose_axis(unsigned axis);

} // namespace zalvor
