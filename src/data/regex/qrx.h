// ⎕R and ⎕S: search and replace by regular expressions.
#pragma once

#include "codes/action.h"

namespace zalvor {

action rx_operator();        // applies the derived function in reg.function
action rx_operator_resume(); // its transformation function has returned

} // namespace zalvor
