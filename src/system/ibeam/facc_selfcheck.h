// 7466⌶1: the conversions of control numbers (axes, shapes, indices: see memory/values/fastacc.h) check themselves, in
// the running interpreter.
#pragma once

#include "codes/action.h"

namespace zalvor {

action facc_selfcheck_ibeam(); // 0, or the group and the case of the first check that fails

} // namespace zalvor
