// ⎕ATX: what is known of names, attribute by attribute: how a function is called, who fixed it and when, the file that
// it came from, its source.
#pragma once

#include "codes/action.h"

namespace zalvor {

action sysfn_atx();

} // namespace zalvor
