// The axes given in brackets: f[K].
#pragma once

#include "memory/pocket.h"

namespace zalvor {

// Both take the value out of the axis register. Answers count from 0.
unsigned op_axis_list(unsigned (&axes)[max_rank], unsigned limit); // how many; each below the limit
unsigned prim_axis_single(unsigned rank, bool last);               // nothing given: the last or the first axis
double facc_axis_number();                                         // one number, as it was given
unsigned op_axis_mask(unsigned count, const unsigned* axes);       // DOMAIN ERROR when one occurs twice

} // namespace zalvor
