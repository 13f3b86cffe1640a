/*
 * Computes residue, quotient, divisors and multiples, powers, logarithms, circle functions and
 * tolerant equality for one pair of numbers. Templates and helpers in the unnamed namespace do the
 * shared arithmetic, and the apply methods hand them the tolerance and constants of their type.
 * Several complex rules first try the real rule and go on to complex arithmetic only where that
 * can't serve. The decimal power and circle rules read the library's error state after computing,
 * so they must clear it beforehand.
 */
#include "scalar/rules.h"

#include "codes/messages/general_messages.h"
#include "numeric/decmath.h"
#include "numeric/elementary.h"
#include "numeric/fphelp.h"
#include "numeric/z_circle.h"
#include "runtime/settings/choices.h"
#include "scalar/powers.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cmath>

namespace zalvor::rule {

namespace {

// DOMAIN ERROR unless it is whole and names a function, ¯12 to 12.
int scal_circle_number(double n) {
    const std::int32_t function = acc_float_to_int32(n);
    if (function < -12 || function > 12) err_signal(err::domain, why::invalid_function_selection);
    return function;
}

constexpr double nearly_zero = 1e-14;
constexpr decimal_value decimal_nearly_zero = dec_make(1, -14);

[[noreturn]] void domain_error(std::uint32_t message = 0) { err_signal(err::domain, message); }

bool darith_complex_or_domain() { // "does not fit", unless there is no wider type to go on in
    if (rt_complex_as_v12) domain_error();
    return false;
}

// A number at most 1e¯14 from a whole one counts as that one: 2.999999999999999 selects function
// 3, while 2.9 is a DOMAIN ERROR.
int darith_circle_code_dec(decimal_value n) {
    const decimal_value whole = dec_round(n);
    if (dec_abs(n - whole) > decimal_nearly_zero) domain_error();
    return scal_circle_number(dec_to_double(whole));
}

// From 1e10 on, the 1 in x×x-1 is below the last digit of a double, so the root is the magnitude
// of x. With complex results on, the result has the sign of x: ¯2 gives ¯1×3*0.5, about ¯1.732,
// and with them off 1.732. ¯1 is taken apart because x + 1 would be a zero divisor.
double darith_circle_m4_f64(double x) { // of a magnitude from 1 on
    constexpr double large = 1e10;
    if (std::fabs(x) >= large) return rt_complex_as_v12 ? std::fabs(x) : x;
    if (rt_complex_as_v12) return std::sqrt((x - 1) * (x + 1));
    return x == -1 ? 0 : (x + 1) * std::sqrt((x - 1) / (x + 1));
}

// While complex results are off, a result passes only if it equals its own real part within the
// tolerance.
complex_value scal_complex_result_check(complex_value w, double tolerance) {
    if (rt_complex_as_v12 && !scal_complex_tolerant_equal(w, {w.re, 0}, tolerance)) domain_error();
    return w;
}

// These pairs give doubles and decimals the same names, so that real_residue and real_quotient are
// written once for both.
double magnitude(double x) { return std::fabs(x); }
decimal_value magnitude(decimal_value x) { return dec_abs(x); }
bool is_finite(double x) { return std::isfinite(x); }
bool is_finite(decimal_value x) { return dec_is_finite(x); }
bool is_negative(double x) { return x < 0; }
bool is_negative(decimal_value x) { return dec_is_negative(x); }
double round_nearest(double x) { return scal_round_nearest(x); }
decimal_value round_nearest(decimal_value x) { return dec_round(x); }
double round_down(double x) { return std::floor(x); }
decimal_value round_down(decimal_value x) { return dec_floor(x); }
// Called once an infinite or undefined intermediate value has been dealt with, so that the flags
// it raised aren't taken for a fault of the final result.
void forget_exceptions(double) { scal_take_fp_exceptions(); }
void forget_exceptions(decimal_value) { dec_take_errors(); }

// Whole numbers without a rounded digit.
bool is_exact(double x) { return x == std::trunc(x) && std::fabs(x) <= double(std::int64_t(1) << 53); }
// The bound is 1e34 because a decimal has 34 digits; from there on, neighbouring whole numbers
// can't all be told apart.
bool is_exact(decimal_value x) {
    constexpr decimal_value digits_end = dec_make(1, 34);
    return dec_abs(x) < digits_end && x == dec_trunc(x);
}
double remainder_towards_zero(double b, double a) { return std::fmod(b, a); }
decimal_value remainder_towards_zero(decimal_value b, decimal_value a) { return dec_fmod(b, a); }

// The remainder of exact numbers is exact. Else a quotient within the tolerance of a whole number leaves nothing;
// neither does one that is out of range.
template <class T> T real_residue(T a, T b, T tolerance, T zero, T one) {
    if (a == zero) return b;
    // The remainder has the sign of b and moves by a if that differs from the sign of a: for a = 5
    // and b = ¯3 it is ¯3, and the result is 2.
    if (is_exact(a) && is_exact(b)) {
        const T r = remainder_towards_zero(b, a);
        if (r == zero) return zero;
        return is_negative(r) == is_negative(a) ? r : r + a;
    }
    const T q = b / a;
    if (!is_finite(q)) {
        forget_exceptions(q);
        return zero;
    }
    const T n = round_nearest(q);
    // For a = 0.1 and b = 0.3 the double quotient falls just short of 3, and the tolerance makes
    // the residue 0 instead of nearly 0.1. Where n is 0 the test is absolute, as a tolerance
    // relative to q itself could never be met.
    if (!(tolerance == zero)) {
        const bool whole = n == zero ? magnitude(q) < tolerance
                                     : q == n || magnitude(q - n) <= tolerance * std::max(magnitude(q), magnitude(n));
        if (whole) return zero;
    }
    T r = b - round_down(q) * a;
    // For a = 1e308 and b = ¯1.7e308 the quotient rounds down to ¯2 and the product overflows.
    // Halved, the difference is ¯0.85e308 + 1e308 = 0.15e308, which doubles to 3e307.
    if (!is_finite(r)) { // the product is out of range, its half is not
        forget_exceptions(r);
        const T two = one + one;
        r = two * (b / two - round_down(q) * (a / two));
    }
    // Rounding can leave r equal to a or on the wrong side of 0; both mean that nothing is left.
    return r == a || is_negative(r) != is_negative(a) ? zero : r;
}

// Only a quotient that isn't finite asks what its divisor was.
template <class T> T real_quotient(T a, T b, const scal_mode& m, T nothing, T zero, T one) {
    // A tiny divisor with a finite quotient is thus an ordinary one: 1÷1e¯20 is 1e20.
    const T q = a / b;
    if (is_finite(q)) return q;
    forget_exceptions(q);
    // A divisor that isn't nearly zero means that the quotient itself is out of range. The test is
    // negated so that a NaN is refused too.
    if (!(magnitude(b) <= nothing)) domain_error();
    if (m.division_by_zero_is_zero) return zero;
    if (!(magnitude(a) <= nothing)) domain_error(why::divide_by_zero);
    // Zero divided by zero is 1, unless the mode has already made it 0 above.
    return one;
}

std::uint32_t integer_gcd(std::int32_t a, std::int32_t b) {
    // Magnitudes are unsigned, since that of the least std::int32_t, 2147483648, has no signed
    // form.
    std::uint32_t x = a < 0 ? 0 - std::uint32_t(a) : a, y = b < 0 ? 0 - std::uint32_t(b) : b;
    if (x < y) std::swap(x, y);
    // One of the two is 0 here, so the OR gives the other; for 0 and 0 it gives 0. Past this line
    // neither is 0, as __builtin_ctz requires.
    if (y == 0 || (x %= y) == 0) return y | x; // one division does most of the work where the sizes differ
    // Twos common to both are set aside and put back at the end. 18 and 12 leave 6 and 12 after
    // the division, then 3 and 3 without their twos; the difference is 0, and 3 shifted by 1 is 6.
    const int twos = __builtin_ctz(x | y);
    x >>= __builtin_ctz(x);
    // Both numbers are odd when they are subtracted, so each difference is even and the next shift
    // makes it smaller.
    while (y != 0) {
        y >>= __builtin_ctz(y);
        if (x > y) std::swap(x, y);
        y -= x;
    }
    return x << twos;
}

double float_gcd(double a, double b, double tolerance) {
    const fraction x = scal_rationalise(a, tolerance), y = scal_rationalise(b, tolerance);
    return scal_real_gcd(x.numerator, y.numerator) /
           (y.denominator * x.denominator / scal_real_gcd(x.denominator, y.denominator));
}

decimal_value euclid(decimal_value x, decimal_value y) {
    x = dec_abs(x);
    y = dec_abs(y);
    while (!dec_is_zero(y)) {
        const decimal_value r = dec_fmod(x, y);
        // A remainder that isn't finite can't lead on to a divisor, so 1 is given, which divides
        // whole numbers in any case.
        if (!dec_is_finite(r)) return dec_one;
        x = y;
        y = r;
    }
    return x;
}

decimal_value decimal_gcd(decimal_value a, decimal_value b, decimal_value tolerance) {
    const decimal_fraction x = rationalise(a, tolerance), y = rationalise(b, tolerance);
    return euclid(x.numerator, y.numerator) / (y.denominator * x.denominator / euclid(x.denominator, y.denominator));
}

} // namespace

decimal_fraction rationalise(decimal_value x, decimal_value tolerance) {
    // For 0.75 the digits are 0, 1 and 3, and the convergents 0/1, 1/1 and 3/4. As digits are
    // rounded down, only the first can be negative, which keeps the sign in the numerator: ¯0.75
    // has ¯1 and 4, thus ¯3/4.
    decimal_fraction now{dec_one, dec_zero}, before{dec_zero, dec_one}; // convergents of the continued fraction
    decimal_value rest = x;
    for (int step = 0; step < 106; ++step) { // without a tolerance, rounding may keep it from ending
        const decimal_value digit = dec_floor(rest);
        const decimal_fraction next{digit * now.numerator + before.numerator,
                                    digit * now.denominator + before.denominator};
        before = now;
        now = next;
        if (dec_tolerant_equal(x, now.numerator / now.denominator, tolerance)) break;
        rest = dec_one / (rest - digit);
    }
    // The terms can leave the range of decimals before a convergent is near enough.
    if (!dec_is_finite(now.numerator) || !dec_is_finite(now.denominator)) domain_error();
    return now;
}

bool residue::apply(double a, double b, const scal_mode& m, double& r) {
    r = real_residue(a, b, m.tolerance, 0.0, 1.0);
    return true;
}
bool residue::apply(decimal_value a, decimal_value b, const scal_mode& m, decimal_value& r) {
    r = real_residue(a, b, m.decimal_tolerance, dec_zero, dec_one);
    return true;
}
bool residue::apply(complex_value a, complex_value b, const scal_mode& m, complex_value& r) {
    // Cleared first because the real rule fills in r.re alone; the imaginary part must be 0 then.
    // The other complex rules that call a real one do the same.
    r = {};
    if (a.im == 0 && b.im == 0) return apply(a.re, b.re, m, r.re);
    r = scal_complex_residue(a, b, m.tolerance);
    return true;
}

apl_error no_numbers() { return {err::domain, why::none, 0, __FILE__, __LINE__, {}}; }

// True only for an exact zero under a dividend beyond 1e¯14 while ⎕DIV is 0. It has no mode to go
// by, so it asks quad_div() itself.
bool quotient::fails(double a, double b) { return b == 0 && std::fabs(a) > nearly_zero && !quad_div(); }
apl_error quotient::failure() { return {err::domain, why::divide_by_zero, 0, __FILE__, __LINE__, {}}; }
void quotient::refuse_zero(double a, double b) {
    if (fails(a, b)) throw failure();
}

bool quotient::apply(std::int32_t a, std::int32_t b, const scal_mode& m, std::int32_t& r) {
    if (b == 0) {
        if (!m.division_by_zero_is_zero && a != 0) domain_error(why::divide_by_zero);
        // With ⎕DIV 0, a is 0 here and the result is 1; with ⎕DIV 1 it is 0 for each a.
        r = !m.division_by_zero_is_zero;
        return true;
    }
    // In 64 bits, as the least std::int32_t divided by ¯1 is 2147483648. That, like the inexact
    // 7÷2, answers false: q is 3 there, and 3×2 isn't 7.
    const std::int64_t q = std::int64_t(a) / b;
    r = std::int32_t(q);
    return q == r && q * b == a;
}
bool quotient::apply(double a, double b, const scal_mode& m, double& r) {
    r = real_quotient(a, b, m, nearly_zero, 0.0, 1.0);
    return true;
}
bool quotient::apply(decimal_value a, decimal_value b, const scal_mode& m, decimal_value& r) {
    r = real_quotient(a, b, m, decimal_nearly_zero, dec_zero, dec_one);
    return true;
}
bool quotient::apply(complex_value a, complex_value b, const scal_mode& m, complex_value& r) {
    // 0÷0 is let through to scal_complex_divide, as a equals b then.
    if (b == complex_value{0, 0} && !m.division_by_zero_is_zero && !(a == b)) domain_error(why::divide_by_zero);
    r = scal_complex_divide(a, b, m.division_by_zero_is_zero);
    return true;
}

bool gcd::apply(std::int32_t a, std::int32_t b, const scal_mode&, std::int32_t& r) {
    const std::uint32_t g = integer_gcd(a, b);
    r = std::int32_t(g);
    // The divisor can be 2147483648, as for the least std::int32_t and 0. It turns negative here
    // and doesn't fit.
    return r >= 0;
}
bool gcd::apply(double a, double b, const scal_mode& m, double& r) {
    r = float_gcd(a, b, m.tolerance);
    return true;
}
bool gcd::apply(decimal_value a, decimal_value b, const scal_mode& m, decimal_value& r) {
    r = decimal_gcd(a, b, m.decimal_tolerance);
    return true;
}
bool gcd::apply(complex_value a, complex_value b, const scal_mode& m, complex_value& r) {
    r = {};
    if (a.im == 0 && b.im == 0) return apply(a.re, b.re, m, r.re);
    r = scal_complex_gcd(a, b, m.tolerance);
    return true;
}

bool lcm::apply(std::int32_t a, std::int32_t b, const scal_mode&, std::int32_t& r) {
    // Dividing first keeps the product within 64 bits: it is at most 2 to the 62nd in magnitude.
    // For 4 and 6 it is 6÷2×4 = 12, and the result takes the sign of a×b. The divisor is 0 only if
    // both are 0.
    const std::int64_t g = integer_gcd(a, b), product = g == 0 ? 0 : b / g * a;
    r = std::int32_t(product);
    return r == product;
}
bool lcm::apply(double a, double b, const scal_mode& m, double& r) {
    const double g = float_gcd(a, b, m.tolerance);
    r = g == 0 ? 0 : b / g * a;
    return true;
}
bool lcm::apply(decimal_value a, decimal_value b, const scal_mode& m, decimal_value& r) {
    // Only a needs a test: a zero b makes the quotient, and so the product, 0.
    r = dec_is_zero(a) ? dec_zero : a * (b / decimal_gcd(a, b, m.decimal_tolerance));
    return true;
}
bool lcm::apply(complex_value a, complex_value b, const scal_mode& m, complex_value& r) {
    r = {};
    if (a.im == 0 && b.im == 0) return apply(a.re, b.re, m, r.re);
    r = scal_complex_lcm(a, b, m.tolerance);
    return true;
}

bool power::apply(double a, double b, const scal_mode&, double& r) {
    r = scal_real_power(a, b);
    if (std::isfinite(r)) return true;
    // An infinite result is beyond the range of doubles, and a wider type is no help. NaN is left
    // for the next line: no real result, so on to complex numbers, or to the real root while those
    // are off.
    if (!std::isnan(r)) domain_error();
    return rt_complex_as_v12 && (r = darith_pow_neg_base_f64(a, b), true);
}
bool power::apply(decimal_value a, decimal_value b, const scal_mode&, decimal_value& r) {
    // darith_pow_int_dec takes a std::int32_t, so a larger whole exponent is handled like a
    // fractional one.
    const bool whole = b == dec_trunc(b) && dec_abs(b) <= dec_from_int64(INT32_MAX);
    if (!whole && a < dec_zero) return rt_complex_as_v12 && (r = darith_pow_neg_base_dec(a, b), true);
    // Errors left from earlier work would otherwise count against this power below.
    dec_take_errors();
    if (b == dec_make(5, -1))
        r = dec_sqrt(a);
    else
        r = whole ? darith_pow_int_dec(a, std::int32_t(dec_to_int64(b))) : dec_power(a, b);
    if (!dec_take_errors() && dec_is_finite(r)) return true;
    // If dec_power reports an error for 10*¯1e10, the true value is merely too small, and the
    // result is 0. For 10*1e10 it is too large, a DOMAIN ERROR.
    const bool vanishes = b < dec_zero ? a > dec_one : a < dec_one; // the library may take its exponent for too large
    if (whole || !vanishes) domain_error();
    r = dec_zero;
    return true;
}
bool power::apply(complex_value a, complex_value b, const scal_mode& m, complex_value& r) {
    r = {};
    // A negative base stays real only with a whole exponent: ¯8*2 does, ¯8*0.5 doesn't.
    const bool real = a.im == 0 && b.im == 0 && (a.re >= 0 || b.re == std::trunc(b.re));
    if (real) return apply(a.re, b.re, m, r.re);
    r = scal_complex_power(a, b);
    return true;
}

bool power_of_pi_times::apply(double a, double b, const scal_mode& m, double& r) {
    // Tested before the power is taken, because power::apply looks at its result alone, and an
    // infinite exponent can have a finite one: a base below 1 tends to 0.
    if (!std::isfinite(M_PI * b)) domain_error();
    return power::apply(a, M_PI * b, m, r);
}
bool power_of_pi_times::apply(decimal_value a, decimal_value b, const scal_mode& m, decimal_value& r) {
    if (!dec_is_finite(b * dec_pi)) domain_error();
    return power::apply(a, b * dec_pi, m, r);
}
bool power_of_pi_times::apply(complex_value a, complex_value b, const scal_mode&, complex_value& r) {
    // For base e, b is passed without the multiplication by M_PI, which has to round.
    r = a == complex_value{M_E, 0} ? scal_exp_pi_complex(b) : scal_complex_power(a, M_PI * b);
    return true;
}

bool logarithm::apply(double a, double b, const scal_mode&, double& r) {
    // The order of the tests settles the special cases: 1⍟1 and 0⍟0 are 1, ¯2⍟1 is 0, and any
    // other logarithm to base 1 is refused, since its divisor would be 0. The decimal rule has the
    // same order.
    if (a == b) {
        r = 1;
        return true;
    }
    if (b == 1) {
        r = 0;
        return true;
    }
    if (a == 1) domain_error();
    if (a <= 0 || b <= 0) return darith_complex_or_domain();
    r = scal_real_log(b) / scal_real_log(a);
    return true;
}
bool logarithm::apply(decimal_value a, decimal_value b, const scal_mode&, decimal_value& r) {
    if (a == b) {
        r = dec_one;
        return true;
    }
    if (b == dec_one) {
        r = dec_zero;
        return true;
    }
    if (a == dec_one) domain_error();
    if (a <= dec_zero || b <= dec_zero) return darith_complex_or_domain();
    r = dec_ln(b) / dec_ln(a);
    return true;
}
bool logarithm::apply(complex_value a, complex_value b, const scal_mode&, complex_value& r) {
    if (a == b) {
        r = {1, 0};
        return true;
    }
    if (b == complex_value{1, 0}) {
        r = {0, 0};
        return true;
    }
    // The false means that a zero logarithm of a is not excused by ⎕DIV.
    r = scal_complex_divide(scal_complex_log(b), scal_complex_log(a), false);
    return true;
}

bool circle::apply(double a, double b, const scal_mode&, double& r) {
    const int function = scal_circle_number(a);
    // A kernel takes whole vectors, so it is given a vector of one item, and its answer is passed
    // on. The switch serves only functions without a kernel.
    if (const auto kernel = scal_circle_kernel(function)) return kernel(&r, &b, 1);
    switch (function) {
    case -10:
    case -9:
    case 9: r = b; break;
    case -4:
        // Below 1 in magnitude the root is of a negative number, so the result is complex.
        if (std::fabs(b) < 1) return false;
        r = darith_circle_m4_f64(b);
        break;
    case 10: r = std::fabs(b); break;
    case 11: r = 0; break;
    case 12: r = b < 0 ? M_PI : 0; break;
    default: return false;
    }
    return std::isfinite(r);
}
bool circle::apply(decimal_value a, decimal_value b, const scal_mode&, decimal_value& r) {
    // From 1e20 on, b×b has at least 41 digits, and adding or subtracting 1 is lost in a decimal
    // of 34. The shortcuts for ¯4 and 4 also avoid overflow in the square.
    const decimal_value large = dec_make(1, 20);
    dec_take_errors();
    switch (darith_circle_code_dec(a)) {
    case -10:
    case -9:
    case 9: r = b; break;
    case -7: r = dec_atanh(b); break;
    case -6: r = dec_acosh(b); break;
    case -5: r = dec_asinh(b); break;
    case -4:
        if (dec_abs(b) < dec_one) return false;
        if (dec_abs(b) >= large) {
            r = b;
            return true;
        }
        r = dec_sqrt((b - dec_one) * (b + dec_one));
        if (dec_is_negative(b) && !rt_complex_as_v12) r = -r;
        break;
    case -3: r = dec_atan(b); break;
    case -2: r = dec_acos(b); break;
    case -1: r = dec_asin(b); break;
    // The product of the two factors keeps digits near 1 that rounding b×b first would lose.
    case 0: r = dec_sqrt((dec_one - b) * (dec_one + b)); break;
    case 1: r = dec_sin(b); break;
    case 2: r = dec_cos(b); break;
    case 3: r = dec_tan(b); break;
    case 4: r = dec_abs(b) >= large ? dec_abs(b) : dec_sqrt(b * b + dec_one); break;
    case 5: r = dec_sinh(b); break;
    case 6: r = dec_cosh(b); break;
    case 7: r = dec_tanh(b); break;
    case 10: r = dec_abs(b); break;
    case 11: r = dec_zero; break;
    case 12: r = b < dec_zero ? dec_pi : dec_zero; break;
    default: return false;
    }
    // An infinite result is refused at once, while a NaN, as from the root of a negative number,
    // answers false below.
    if (!dec_is_finite(r) && !dec_is_nan(r)) domain_error(); // a pole, or beyond the range
    return !dec_take_errors() && dec_is_finite(r);
}
bool circle::apply(complex_value a, complex_value b, const scal_mode& m, complex_value& r) {
    // An imaginary part is overlooked if it is tiny in itself or beside the real part; then only
    // a.re selects the function.
    if (std::fabs(a.im) > nearly_zero && std::fabs(a.im) > std::fabs(a.re) * nearly_zero) domain_error();
    r = {};
    // If the real rule answers false, as for the arcsine of 2, the complex one below overwrites
    // whatever it left in r.
    if (b.im == 0 && apply(a.re, b.re, m, r.re)) return true;
    r = scal_complex_result_check(scal_complex_circle(scal_circle_number(a.re), b), m.tolerance);
    return true;
}

bool equals(double a, double b, const scal_mode& m) {
    // The tolerance is relative to the larger magnitude: at 1e¯13, numbers near 1000 may differ by
    // 1e¯10, and only 0 equals 0. a == b is needed for equal infinities, whose difference is NaN.
    return a == b || std::fabs(a - b) <= m.tolerance * std::max(std::fabs(a), std::fabs(b));
}
bool equals(decimal_value a, decimal_value b, const scal_mode& m) {
    return dec_tolerant_equal(a, b, m.decimal_tolerance);
}
bool equals(complex_value a, complex_value b, const scal_mode& m) {
    return scal_complex_tolerant_equal(a, b, m.tolerance);
}

} // namespace zalvor::rule
