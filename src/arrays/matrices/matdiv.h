// ⌹: inverses of matrices and solutions of linear systems, by least squares where there are more rows than columns.
#pragma once

#include "codes/action.h"

namespace zalvor {

action mat_divide();

} // namespace zalvor
