// Sums over the windows of a vector or matrix that move by one item: plain, or with a weight for each position. They
// work from the argument in its register, not yet padded, to the result register.
#pragma once

#include "operators/stencil/stencil_windows.h"

namespace zalvor {

// The items are booleans, integers or floats. Both answer false, with nothing changed, where ⎕FR asks for decimal sums.
bool stencil_sum(stencil_geometry& g);

// Of a matrix. The weights have the shape of a window, or are a stack of such planes: then the result's last axis
// has a sum for each plane.
bool stencil_weighted_sum(stencil_geometry& g, slot& weights);

} // namespace zalvor
