// Single numbers out of simple arrays: properties, options, arguments of services.
#pragma once

#include "memory/values/acc.h"

namespace zalvor {

// Never an error: the given answer for whatever has no such item, and a wrong integer for a number beyond 32 bits.
std::int32_t pock_item_int(const pocket* p, word index, std::int32_t otherwise); // one item answers for every index
double pock_item_float(const pocket* p, word index, double otherwise);

// The one item as a whole number between bounds; DOMAIN ERROR with the message for anything else.
std::int32_t pock_require_numeric_singleton(held value, std::int32_t low, std::int32_t high, std::uint32_t message);

double pock_first_to_float(slot& s); // of a simple numeric array; DOMAIN ERROR for characters
decimal_value pock_first_to_decimal(slot& s);

} // namespace zalvor
