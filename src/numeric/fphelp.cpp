/*
 * Reads and sets the processor's floating-point exception flags, and provides two helpers on
 * doubles: approximation by a fraction and the greatest common divisor. Taking the flags also
 * clears them, so a computation is bracketed by one take before it and one after.
 */
#include "numeric/fphelp.h"

#include "codes/err.h"

#include <algorithm>
#include <bit>
#include <limits>
#include <utility>
#include <xmmintrin.h>

namespace zalvor {

unsigned scal_take_fp_exceptions() {
    constexpr unsigned watched = fp_flag::invalid | fp_flag::zero_divide | fp_flag::overflow;
    // The fp_flag values match the bits of this control register, so they serve directly as masks.
    const unsigned state = _mm_getcsr(), raised = state & watched;
    if (raised != 0) _mm_setcsr(state & ~watched); // slow, so only when needed
    return raised;
}

void scal_raise_fp_exceptions(unsigned flags) {
    if (flags != 0) _mm_setcsr(_mm_getcsr() | flags);
}

// Each step adds one term of the continued fraction: 0.75 with tolerance 0 goes through 0/1 and
// 1/1 to 3/4.
fraction scal_rationalise(double x, double tolerance) {
    const double magnitude = std::fabs(x);
    fraction now{1, 0}, before{0, 1}; // convergents of the continued fraction
    double rest = magnitude;
    constexpr int most_steps = std::numeric_limits<double>::digits; // each brings one at least
    for (int step = 0; step < most_steps; ++step) {
        const double digit = std::floor(rest);
        before = std::exchange(
            now, {digit * now.numerator + before.numerator, digit * now.denominator + before.denominator});
        const double value = now.numerator / now.denominator;
        if (value == magnitude || std::fabs(magnitude - value) <= tolerance * std::max(magnitude, value)) break;
        rest = 1 / (rest - digit);
    }
    // An infinite or NaN x ends here, as does a division by zero in the loop.
    if (!std::isfinite(now.numerator) || !std::isfinite(now.denominator)) err_signal(err::domain);
    return {x < 0 ? -now.numerator : now.numerator, now.denominator};
}

// Euclid's method: 12 and 18 go through 18 and 12, then 12 and 6, to 6. A NaN remainder ends the
// loop too.
double scal_real_gcd(double x, double y) {
    x = std::fabs(x);
    y = std::fabs(y);
    while (y != 0 && y == y) x = std::exchange(y, std::fmod(x, y));
    return x;
}

} // namespace zalvor
