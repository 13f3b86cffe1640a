// Elementary functions of one real number, with the digits that arrays get.
#pragma once

#include "kernels/kern_table.h"

namespace zalvor {

inline double scal_real_log(double x) { // of a positive number
    double r;
    kernels::kern_table.logarithm(&r, &x, 1);
    return r;
}
inline auto scal_circle_kernel(double function) { // null: there is none
    constexpr int last = kernels::last_circle;
    const bool known = function >= -last && function <= last && function == int(function);
    return known ? kernels::kern_table.circle[int(function) + last] : nullptr;
}
inline double scal_real_circle(int function, double x) { // of those that have a kernel, and a real result
    double r;
    scal_circle_kernel(function)(&r, &x, 1);
    return r;
}
inline double scal_real_power(double x, double exponent) { // may be infinite, or not a number
    double r;
    kernels::kern_table.power(&r, &x, &exponent, 1, kernels::repeats::none);
    return r;
}

} // namespace zalvor
