// A complex number as arrays hold it.
#pragma once

namespace zalvor {

struct complex_value {
    double re, im;
};

} // namespace zalvor
