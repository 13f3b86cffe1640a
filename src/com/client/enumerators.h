// Collections of other programs' objects: those that give an enumerator.
#pragma once

#include "com/component.h"
#include "memory/regs.h"

namespace zalvor {

com_object ole_enum_of_object(const slot& space);  // null: it is no such object, or has no items
bool ole_enum_next(zalvor_object* of, slot& item); // false: there are no more
bool com_enumerate(slot& value); // an object that is a collection becomes the vector of its items; false: it is none

} // namespace zalvor
