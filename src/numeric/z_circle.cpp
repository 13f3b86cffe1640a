/*
 * Computes the circle functions of a complex number, chosen by a switch on the function number.
 * The direct functions combine real sines, cosines and their hyperbolic forms; the inverse ones
 * are mostly logarithms of z plus a root. Around these formulas stand other ways for arguments
 * where they would lose digits or overflow: a power series near 0, and the leading terms far from
 * it. Helpers that turn by i let one function serve for its circular or hyperbolic relative.
 * Nothing is kept between calls, and failures leave as DOMAIN ERROR.
 */
#include "numeric/z_circle.h"

#include "codes/err.h"
#include "numeric/elementary.h"

#include <cmath>

namespace zalvor {

namespace {

constexpr double half_pi = 1.5707963267948966;
constexpr double square_limit = 94906265.62425156; // √2*53: beyond it a 1 beside the square is nothing
constexpr complex_value one{1, 0};

// For results whose cosh or sinh may overflow: an infinite part becomes DOMAIN ERROR instead of
// reaching the caller.
complex_value finite(complex_value z) {
    if (std::isinf(z.re) || std::isinf(z.im)) err_signal(err::domain);
    return z;
}
bool is_large(complex_value z) { return std::fabs(z.re) > square_limit || std::fabs(z.im) > square_limit; }
// Swapping the parts makes the turn exact, which a general product with 0J1 wouldn't do for
// infinite parts.
complex_value times_i(complex_value z) { return {-z.im, z.re}; }
complex_value over_i(complex_value z) { return {z.im, -z.re}; }

complex_value sine(complex_value z) {
    if (z.im == 0) return {scal_real_circle(1, z.re), 0};
    return finite({std::sin(z.re) * std::cosh(z.im), std::cos(z.re) * std::sinh(z.im)});
}
complex_value cosine(complex_value z) {
    if (z.im == 0) return {scal_real_circle(2, z.re), 0};
    return finite({std::cos(z.re) * std::cosh(z.im), -(std::sin(z.re) * std::sinh(z.im))});
}

constexpr double tangent_limit = 20; // beyond it tanh differs from ±1 by less than its last digit
// The general form divides by sinh² of the real part plus cos² of the imaginary one. For a large
// real part this divisor is nearly e*2×|re| over 4, hence the factor 4 in the short way, which
// squares no huge sinh.
complex_value hyperbolic_tangent(complex_value z) {
    if (z.im == 0) return {scal_real_circle(7, z.re), 0};
    const double s = std::sin(z.im), c = std::cos(z.im);
    if (std::fabs(z.re) > tangent_limit) return {std::copysign(1, z.re), 4 * s * c / std::exp(std::fabs(2 * z.re))};
    const double h = std::sinh(z.re), d = h * h + c * c;
    return {h * std::cosh(z.re) / d, c * s / d};
}

// Uses tan z = tanh(iz)÷i where the imaginary part is large, since the real part of iz is then
// beyond the limit too and takes the short way there.
complex_value tangent(complex_value z) {
    if (std::fabs(z.im) > tangent_limit) return over_i(hyperbolic_tangent(times_i(z))); // sine and cosine may overflow
    const complex_value c = cosine(z);
    return scal_complex_divide(sine(z), c, false);
}

// In factors, since 1 and the square may almost cancel.
complex_value one_minus_square(complex_value z) { return {(1 - z.re) * (1 + z.re) + z.im * z.im, -2 * z.re * z.im}; }
complex_value one_plus_square(complex_value z) { return {(1 - z.im) * (1 + z.im) + z.re * z.re, 2 * z.re * z.im}; }

// For a large z the 1 vanishes and the root is iz or −iz. The choice keeps to the principal root,
// with a real part that isn't negative: 1E9 gives 0J1E9, as √1−1E18 does.
complex_value root_one_minus_square(complex_value z) { // √1-z*2
    if (is_large(z)) return z.im > 0 || (z.im == 0 && z.re < 0) ? over_i(z) : times_i(z);
    return scal_complex_sqrt(one_minus_square(z));
}
// The same for z or −z: the one with the positive real part, or on the imaginary axis the one that
// points up.
complex_value root_one_plus_square(complex_value z) { // √1+z*2
    if (is_large(z)) return z.re > 0 || (z.re == 0 && z.im >= 0) ? z : -z;
    return scal_complex_sqrt(one_plus_square(z));
}
complex_value root_minus_one_minus_square(complex_value z) { // √¯1-z*2
    // Without the 1 both roots are √−z*2, so they can share the choice of sign.
    if (is_large(z)) return root_one_minus_square(z);
    return scal_complex_sqrt(-one_plus_square(z));
}
// √(z*2)−1 taken directly would be the same for z and −z. In this form ¯2 gives ¯1×√3, about
// ¯1.732. For ¯1 the divisor is 0, and the flag makes the whole 0.
complex_value root_square_minus_one(complex_value z) { // √¯1+z*2, with the sign of z
    const complex_value p = z + one;
    return p * scal_complex_sqrt(scal_complex_divide(z - one, p, true));
}

// Near 0 the closed forms lose digits. The terms of all four series have the same shape.
complex_value series(complex_value z, bool of_sine, bool alternates) {
    complex_value square = z * z;
    if (alternates) square = -square;
    complex_value sum = z, term = z;
    // Each factor leads from one coefficient to the next. For the tangents k=2 gives 1/3 and k=4
    // gives 3/5, thus 1/3 and 1/5; for the sines k=2 gives 1/3×1/2, thus 1/6.
    for (double k = 2;; k += 2) {
        double factor = (k - 1) / (k + 1);
        if (of_sine) factor *= (k - 1) / k;
        term = factor * (square * term);
        const complex_value next = sum + term;
        // The sum is done when a term no longer changes it. A NaN equals nothing, so without the
        // second test it would keep the loop running.
        if (next == sum || !(next.re == next.re)) return sum;
        sum = next;
    }
}
// Magnitude below 0.2: each term of the series is then less than 1/25 of the one before, and few
// are needed.
bool is_small(complex_value z) { return z.re * z.re + z.im * z.im < 0.04; }

// From the identity arcsin z = log(iz+√1−z*2)÷i. For 0J1E9 the root is 1E9 and iz is ¯1E9, so the
// sum is 0 and has no logarithm. The 0 returned instead loses the comparison in inverse_sine to
// the other candidate.
complex_value inverse_sine_candidate(complex_value z) {
    const complex_value w = root_one_minus_square(z) + times_i(z);
    return w.re == 0 && w.im == 0 ? complex_value{} : over_i(scal_complex_log(w));
}
complex_value inverse_sine(complex_value z) {
    if (is_small(z)) return series(z, true, false);
    if (z.im == 0 && std::fabs(z.re) <= 1) return {std::asin(z.re), 0};
    // Of the two ways to the same value the one whose sine lies closer has lost fewer digits.
    const complex_value a = inverse_sine_candidate(z), b = -inverse_sine_candidate(-z);
    return scal_complex_magnitude(z - sine(b)) >= scal_complex_magnitude(z - sine(a)) ? a : b;
}
// The function is odd, so a z that would cancel against the root is negated first. The negated one
// doesn't meet the condition again, hence the recursion is one level deep.
complex_value inverse_hyperbolic_sine(complex_value z) {
    if (is_small(z)) return series(z, true, true);
    const bool would_cancel = z.re < 0 || (z.re == 0 && z.im < 0); // in the sum below
    if (would_cancel) return -inverse_hyperbolic_sine(-z);
    return scal_complex_log(z + root_one_plus_square(z));
}

// Far out the value is 1÷z plus or minus a quarter turn, whose sign follows the imaginary part, or
// the real part on the real axis. Otherwise it is log((1+z)×√1÷1−z*2): 0.5 gives log 1.5×1.1547,
// about 0.5493. For 1 and ¯1 the zero divisor gives 0, and the logarithm then signals DOMAIN
// ERROR.
complex_value inverse_hyperbolic_tangent(complex_value z) {
    if (is_small(z)) return series(z, false, false);
    if (is_large(z)) {
        const complex_value reciprocal = scal_complex_divide(one, z, false);
        return {reciprocal.re, reciprocal.im + std::copysign(half_pi, z.im != 0 ? z.im : z.re)};
    }
    const complex_value root = scal_complex_sqrt(scal_complex_divide(one, one_minus_square(z), true));
    return scal_complex_log((one + z) * root);
}
// The hyperbolic case turned by i, with the quarter turn now in the real part. 0J1 and 0J¯1 end in
// the logarithm of 0, thus in DOMAIN ERROR.
complex_value inverse_tangent(complex_value z) {
    if (is_small(z)) return series(z, false, true);
    if (is_large(z)) {
        const complex_value reciprocal = scal_complex_divide(one, z, false);
        return {std::copysign(half_pi, z.re != 0 ? z.re : -z.im) - reciprocal.re, -reciprocal.im};
    }
    const complex_value root = scal_complex_sqrt(scal_complex_divide(one, one_plus_square(z), true));
    return over_i(scal_complex_log((one + times_i(z)) * root));
}

} // namespace

// Numbers without a case of their own, 12 among them, give the angle; the range isn't checked
// here.
complex_value scal_complex_circle(int function, complex_value z) {
    switch (function) {
    case -12: return scal_complex_exp(times_i(z));
    case -11: return times_i(z);
    case -10: return {z.re, -z.im};
    case -9: return z;
    case -8: return -root_minus_one_minus_square(z);
    case -7: return inverse_hyperbolic_tangent(z);
    // Since the root has the sign of z, the sum doesn't cancel for a negative z.
    case -6: return scal_complex_log(root_square_minus_one(z) + z);
    case -5: return inverse_hyperbolic_sine(z);
    case -4: return root_square_minus_one(z);
    case -3: return inverse_tangent(z);
    case -2: return complex_value{half_pi, 0} - inverse_sine(z);
    case -1: return inverse_sine(z);
    case 0: return root_one_minus_square(z);
    case 1: return sine(z);
    case 2: return cosine(z);
    case 3: return tangent(z);
    case 4: return root_one_plus_square(z);
    case 5: return finite({std::sinh(z.re) * std::cos(z.im), std::cosh(z.re) * std::sin(z.im)});
    case 6: return finite({std::cosh(z.re) * std::cos(z.im), std::sinh(z.re) * std::sin(z.im)});
    case 7: return hyperbolic_tangent(z);
    case 8: return root_minus_one_minus_square(z);
    case 9: return {z.re, 0};
    case 10: return {scal_complex_magnitude(z), 0};
    case 11: return {z.im, 0};
    default: return {std::atan2(z.im, z.re), 0};
    }
}

} // namespace zalvor
