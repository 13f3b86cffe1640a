// ⌶: services of the interpreter, chosen by number.
#pragma once

#include "core/action.h"

namespace zalvor {

action ibeam_dispatch();   // START of the operator

} // namespace zalvor
