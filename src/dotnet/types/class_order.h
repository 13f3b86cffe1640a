// Which classes can be types of .NET, and in which order they are made.
#pragma once

#include "memory/layouts.h"
#include "memory/values/heldlist.h"

namespace zalvor {

bool net_derives_from_object_type(const space_record* of_class); // as does :Class X: 'Form', which can't be a type

// Interfaces first, then each class behind its base, its interfaces and the class that it lies in, as do interfaces
// that lie in one.
void net_put_in_order(held_list& classes);

} // namespace zalvor
