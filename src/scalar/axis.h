// The axes given in brackets: f[K].
#pragma once

#include "memory/pocket.h"

namespace zalvor {

// The first three take the value out of the axis register. Axes count from 0, whatever ⎕IO.
unsigned op_axis_list(unsigned (&axes)[max_rank], unsigned limit); // how many; each below the limit
unsigned prim_axis_single(unsigned rank, bool last);               // nothing given: the last or the first axis
double facc_axis_number();                                         // one number, as it was given: 0.5 in x,[0.5]y
unsigned op_axis_mask(unsigned count, const unsigned* axes);       // a bit for each; DOMAIN ERROR when one occurs twice

} // namespace zalvor
