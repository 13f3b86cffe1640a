// Values that outlast the call which brought them.
#pragma once

#include "com/component.h"

namespace zalvor {

com_variant com_copy_of(const zalvor_value& value); // a place is the same one; std::bad_alloc

} // namespace zalvor
