// An array's element type is storage, not value: narrowing results, and bringing arguments to a wanted type.
#pragma once

#include "memory/values/acc.h"

namespace zalvor {

bool pock_squeeze(pocket* p);    // in place, to the narrowest type; true when it changed
void pock_squeeze_slot(slot& s); // the array in a slot, and the simple arrays inside a nested one
element_type pock_narrowest_type(element_type type, const std::uint8_t* data, word count);

void pock_coerce_slot(slot& s, element_type target);     // DOMAIN ERROR where a value does not fit
void pock_make_integral(slot& s);                        // the smallest integer type; DOMAIN ERROR for fractions.
                                                         // If an item is beyond int32, floats stay as they are
void pock_convert_checked(slot& s, element_type target); // the same item by item, always into a new array

// Whether every value of one type can be stored in an array of another.
bool pock_holds(element_type target, element_type source);

} // namespace zalvor
