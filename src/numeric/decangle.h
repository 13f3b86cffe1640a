// Which way an angle points, for decimal numbers.
#pragma once

#include "numeric/decimal.h"

namespace zalvor {

struct dec_direction {
    unsigned quarters;    // of a turn
    decimal_value beyond; // these, in radians: at most an eighth of a turn either way
};
dec_direction dec_direction_of(decimal_value x); // which is finite, and not negative

} // namespace zalvor
