#pragma once

#include "memory/pocket.h"

namespace zalvor {

// The tables of kernels have a row for each type of number from int8 to float64.
constexpr unsigned kernel_row(element_type t) { return unsigned(t) - unsigned(element_type::int8); }

} // namespace zalvor
