// ⎕PROFILE: starts and stops the collector, and tells what it has found, by function or by path of calls.
#pragma once

#include "codes/action.h"

namespace zalvor {

action sysfn_profile();

} // namespace zalvor
