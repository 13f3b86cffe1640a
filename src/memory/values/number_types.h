// The narrowest type that holds a number, and where the tables of kernels have its row.
#pragma once

#include "memory/pocket.h"

namespace zalvor {

// The tables of kernels have a row for each type of number from int8 to float64.
constexpr unsigned kernel_row(element_type t) { return unsigned(t) - unsigned(element_type::int8); }

// The narrowest type that holds all whole numbers up to this one.
constexpr element_type type_for_numbers_up_to(double magnitude) {
    if (magnitude <= INT8_MAX) return element_type::int8;
    if (magnitude <= INT16_MAX) return element_type::int16;
    return magnitude <= INT32_MAX ? element_type::int32 : element_type::float64;
}

constexpr element_type type_for_number(std::int32_t n) {
    if (n == std::int8_t(n)) return element_type::int8;
    return n == std::int16_t(n) ? element_type::int16 : element_type::int32;
}

} // namespace zalvor
