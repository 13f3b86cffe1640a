// Elementary functions of one real number, with the digits that arrays get.
#pragma once

#include "kernels/kern_table.h"

namespace zalvor {

inline double scal_real_log(double x) { // of a positive number
    double r;
    kernels::kern_table.logarithm(&r, &x, 1);
    return r;
}
inline double scal_real_sine(double x) {
    double r;
    kernels::kern_table.sine(&r, &x, 1);
    return r;
}
inline double scal_real_cosine(double x) {
    double r;
    kernels::kern_table.cosine(&r, &x, 1);
    return r;
}
inline double scal_real_tanh(double x) {
    double r;
    kernels::kern_table.hyperbolic_tangent(&r, &x, 1);
    return r;
}
inline double scal_real_power(double x, double exponent) { // may be infinite, or not a number
    double r;
    kernels::kern_table.power(&r, &x, &exponent, 1, kernels::repeats::none);
    return r;
}

} // namespace zalvor
