// What brackets do with .NET's objects. False: it is none, or takes no keys.
#pragma once

#include "memory/regs.h"

namespace zalvor {

bool net_index_object(const slot& keys); // reg.left[…] into reg.result; a key for each axis
bool net_assign_to_object(const slot& object, const slot& keys, const slot& value);

} // namespace zalvor
