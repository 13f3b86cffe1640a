// Rounding, floating-point exceptions and overflow: what every numeric kernel outside the vector loops leans on.
//
// Exceptions stay masked; a computation clears them before and asks afterwards. Naming the operands and the results
// keeps the compiler from moving the computation out from between:
//     scal_clear_fp_exceptions(a, b);
//     double r = a * b;
//     if (scal_raised_fp_exceptions(r)) err_signal(err::domain);
#pragma once

#include <cmath>
#include <cstdint>

namespace zalvor {

inline double scal_round_nearest(double x) { return std::nearbyint(x); } // ties to even

namespace fp_flag {
constexpr unsigned invalid = 1, zero_divide = 4, overflow = 8;
} // namespace fp_flag

// The flags raised in this thread since the last call, which are cleared.
unsigned scal_take_fp_exceptions();
void scal_raise_fp_exceptions(unsigned flags); // as if this thread had met them

template <class... Operand> void scal_clear_fp_exceptions(Operand&... operands) {
    scal_take_fp_exceptions();
    (..., [](auto& x) { asm volatile("" : "+m"(x)); }(operands));
}
template <class... Result> unsigned scal_raised_fp_exceptions(Result&... results) {
    (..., [](auto& x) { asm volatile("" : "+m"(x)); }(results));
    return scal_take_fp_exceptions();
}

// A fraction within the tolerance of x, its sign in the numerator. DOMAIN ERROR when there is none.
struct fraction {
    double numerator, denominator;
};
fraction scal_rationalise(double x, double tolerance);
double scal_real_gcd(double x, double y); // of whole magnitudes

} // namespace zalvor
