// Single numbers out of simple arrays: properties, options, arguments of services.
#pragma once

#include "memory/acc.h"

#include <cstdint>

namespace zalvor {

std::int32_t pock_item_int(const pocket* p, word index, std::int32_t otherwise);
double pock_item_float(const pocket* p, word index, double otherwise);
std::int32_t pock_require_numeric_singleton(held value, std::int32_t low, std::int32_t high, std::uint32_t message);
bool pock_int_option_guarded(held value, std::int32_t& out);

} // namespace zalvor
