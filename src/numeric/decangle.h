// Large angles of decimal numbers.
#pragma once

#include "numeric/decimal.h"

namespace zalvor {

decimal_value dec_without_turns(decimal_value x); // the same direction between -π and π; x is finite, and at least 1

} // namespace zalvor
