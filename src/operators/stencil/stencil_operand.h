// Operands of ⌺ whose results are known without calling them: those that gather a window, add it up, or weigh it.
#pragma once

#include "operators/stencil/stencil_windows.h"

namespace zalvor {

// For the vector or matrix in the right-argument register, with windows that move by one item along all its axes.
// True: the result is in its register. False: nothing has changed.
bool stencil_apply_known(held operand, stencil_geometry& g);

} // namespace zalvor
