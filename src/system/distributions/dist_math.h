// The functions behind the random distributions, in continued fractions and series of fixed depth: the same seed gives
// the same samples whatever the C library's last digits are.
#pragma once

#include <cstdint>

namespace zalvor {

constexpr double dist_epsilon = 0x1p-52; // what is closer than this to 0 or to 1 counts as that

double dist_ipow(double x, std::int64_t n);
double dist_exp(double x);
double dist_log(double x);
double dist_log1p(double x);
double dist_sqrt(double x);
double dist_tan(double x);
double dist_factorial(std::int64_t n);
double dist_erf_inv(double x);
double dist_inc_gamma(double a, double x); // the lower one, regularised

} // namespace zalvor
