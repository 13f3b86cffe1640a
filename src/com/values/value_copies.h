// Values that outlast the call which brought them.
#pragma once

#include "com/component.h"

namespace zalvor {

com_variant com_copy_of(const zalvor_value& value); // a VT_BYREF leads to the same place; throws std::bad_alloc

} // namespace zalvor
