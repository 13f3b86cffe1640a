// The objects that programs wait for.
#pragma once

#include "spaces/space.h"

namespace zalvor {

bool evt_serves_within(const space_record* space); // some ⎕DQ, in any thread, waits for an object that belongs there

} // namespace zalvor
