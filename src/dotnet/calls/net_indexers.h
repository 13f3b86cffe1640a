// What brackets and :For do with .NET's objects. False: it is none, or has no items.
#pragma once

#include "memory/regs.h"

namespace zalvor {

bool net_enumerate(slot& value);         // becomes the vector of its items
bool net_index_object(const slot& keys); // reg.left[…] into reg.result; a key for each axis
bool net_assign_to_object(const slot& object, const slot& keys, const slot& value);

} // namespace zalvor
