// Arithmetic on single complex numbers. Failures are DOMAIN ERROR.
#pragma once

#include "numeric/complex.h"
#include "numeric/decimal.h"

namespace zalvor {

constexpr complex_value operator+(complex_value a, complex_value b) { return {a.re + b.re, a.im + b.im}; }
constexpr complex_value operator-(complex_value a, complex_value b) { return {a.re - b.re, a.im - b.im}; }
constexpr complex_value operator-(complex_value a) { return {-a.re, -a.im}; }
// The plain product without a test of range: an overflow passes into the result, and whole_power
// looks for it only once, at the end. 0J1×0J1 gives 0×0−1×1 and 0×1+1×0, thus ¯1.
constexpr complex_value operator*(complex_value a, complex_value b) {
    return {a.re * b.re - a.im * b.im, a.re * b.im + a.im * b.re};
}
// Not by way of a complex factor with imaginary part 0, whose product with an infinite part would
// be NaN.
constexpr complex_value operator*(double a, complex_value b) { return {a * b.re, a * b.im}; }
// Exact, with no tolerance: 0 and −0 are equal, and a NaN is unequal even to itself.
constexpr bool operator==(complex_value a, complex_value b) { return a.re == b.re && a.im == b.im; }

template <class T> constexpr bool is_zero(T x) { return x == 0; }
constexpr bool is_zero(complex_value z) { return z.re == 0 && z.im == 0; }
inline bool is_zero(decimal_value x) { return dec_is_zero(x); }

// With the flag a zero divisor gives 0, even for 0÷0. Without it 0÷0 is 1 and anything else over 0
// fails.
complex_value scal_complex_divide(complex_value a, complex_value b, bool zero_divisor_gives_zero);
// z÷|z|, or 0 for 0. It works with the ratio of the smaller part to the larger, so no square
// overflows: 3J4 has ratio 0.75 and gives 0.6J0.8.
complex_value scal_complex_direction(complex_value z);
complex_value scal_complex_log(complex_value z);
complex_value scal_complex_exp(complex_value z);
complex_value scal_exp_pi_complex(complex_value z); // *○z: whole and half turns are exact
complex_value scal_complex_power(complex_value base, complex_value exponent);
complex_value scal_complex_sqrt(complex_value z);
double scal_complex_magnitude(complex_value z);

complex_value scal_complex_floor(complex_value z, double tolerance);
complex_value scal_complex_ceiling(complex_value z, double tolerance);
complex_value scal_complex_residue(complex_value a, complex_value b, double tolerance); // a|b
bool scal_complex_tolerant_equal(complex_value a, complex_value b, double tolerance);

// The result is turned into the first quadrant, so that of the four equivalent divisors one is
// chosen.
complex_value scal_complex_gauss_gcd(complex_value a, complex_value b);             // of Gaussian integers
complex_value scal_complex_gcd(complex_value a, complex_value b, double tolerance); // of any two numbers
complex_value scal_complex_lcm(complex_value a, complex_value b, double tolerance);

} // namespace zalvor
