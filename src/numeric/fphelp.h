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
inline double scal_floor_double(double x) { return std::floor(x); }
inline double scal_ceil_double(double x) { return std::ceil(x); }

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

// True on overflow; the driver then computes in a wider type.
inline bool scal_add_int32_checked(std::int32_t a, std::int32_t b, std::int32_t& sum) {
    return __builtin_add_overflow(a, b, &sum);
}
inline bool scal_sub_int32_checked(std::int32_t a, std::int32_t b, std::int32_t& difference) {
    return __builtin_sub_overflow(a, b, &difference);
}
inline bool scal_mul_int32_checked(std::int32_t a, std::int32_t b, std::int32_t& product) {
    return __builtin_mul_overflow(a, b, &product);
}

// Moves x by its tolerance so that a plain floor (upwards set) or ceiling gives the integer that x tolerantly stands
// for. True, and x as it was, when that leaves the range: x then lies beyond every integer.
bool scal_tolerant_floor_adjust(double& x, double tolerance, bool upwards);

// A fraction within the tolerance of x, its sign in the numerator. DOMAIN ERROR when there is none.
struct fraction {
    double numerator, denominator;
};
fraction scal_rationalise(double x, double tolerance);
double scal_real_gcd(double x, double y); // of whole magnitudes

} // namespace zalvor
