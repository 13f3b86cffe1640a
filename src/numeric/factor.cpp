/*
 * Computes factorials and binomial coefficients for doubles, decimals and complex numbers. Small
 * overloads such as number, is_whole and is_below give the three types one face, so that the
 * binomial code is written once as templates. That code first sorts out the poles at negative
 * whole numbers, then uses a sum of products for small whole counts and logarithms of factorials
 * for the rest. Results that aren't finite end as DOMAIN ERROR.
 */
#include "numeric/factor.h"

#include "codes/err.h"
#include "numeric/decmath.h"
#include "numeric/fphelp.h"
#include "numeric/z.h"

#include <cmath>

namespace zalvor {

namespace {

[[noreturn]] void domain_error() { err_signal(err::domain); }

// One face for the three kinds of numbers.
double number(double, int n) { return n; }
decimal_value number(decimal_value, int n) { return dec_from_int64(n); }
complex_value number(complex_value, int n) { return {double(n), 0}; }
bool is_whole(double x) { return x == std::floor(x); }
bool is_whole(decimal_value x) { return x == dec_floor(x); }
bool is_whole(complex_value x) { return x.im == 0 && is_whole(x.re); }
bool is_below(double x, double y) { return x < y; }
bool is_below(decimal_value x, decimal_value y) { return x < y; }
// Complex numbers have no order, so the real parts decide.
bool is_below(complex_value x, complex_value y) { return x.re < y.re; }
// Works for negative numbers too: half of ¯3 is ¯1.5, which isn't whole.
bool is_odd(double x) { return !is_whole(x / 2); } // a whole number
bool is_odd(decimal_value x) { return !dec_is_zero(dec_fmod(x, dec_from_int64(2))); }
bool is_odd(complex_value x) { return is_odd(x.re); }
int to_int(double x) { return int(x); }
int to_int(decimal_value x) { return int(dec_to_int64(x)); }
int to_int(complex_value x) { return int(x.re); }
complex_value operator/(complex_value a, complex_value b) { return scal_complex_divide(a, b, false); }
bool is_usable(double x) { return std::isfinite(x); }
bool is_usable(decimal_value x) { return dec_is_finite(x); }
bool is_usable(complex_value x) { return std::isfinite(x.re) && std::isfinite(x.im); }

// Whole factorials are products, exact as long as the type can hold them.
template <class T> T whole_factorial(int n) {
    T product = number(T{}, 1);
    for (int i = 2; i <= n; ++i) product = product * number(T{}, i);
    return product;
}

template <class T> T checked(T x) {
    if (!is_usable(x)) domain_error();
    return x;
}

// ln Γ(z) for a real part of at least 1/2 (Lanczos, with g = 607/128).
complex_value log_gamma(complex_value z) {
    constexpr double g = 607.0 / 128;
    constexpr double c[] = {
        0.99999999999999709182,   57.156235665862923517,     -59.597960355475491248,   14.136097974741747174,
        -0.49191381609762019978,  .33994649984811888699e-4,  .46523628927048575665e-4, -.98374475304879564677e-4,
        .15808870322491248884e-3, -.21026444172410488319e-3, .21743961811521264320e-3, -.16431810653676389022e-3,
        .84418223983852743293e-4, -.26190838401581408670e-4, .36899182659531624704e-5,
    };
    complex_value sum{c[0], 0};
    // With a real part of at least 1/2, none of these divisors can be zero.
    for (int i = 1; i < 15; ++i) sum = sum + complex_value{c[i], 0} / complex_value{z.re + i - 1, z.im};
    const complex_value t{z.re + g - 0.5, z.im};
    // The power stays a logarithm here, since the gamma function itself soon outgrows a double.
    const complex_value power = complex_value{z.re - 0.5, z.im} * scal_complex_log(t);
    return power - t + scal_complex_log(sum) + complex_value{0.91893853320467274178, 0};
}

// A number whose magnitude is e to the log, so that quotients of huge factorials stay in range.
struct log_number {
    bool negative;
    double log;
};
struct log_decimal {
    bool negative;
    decimal_value log;
};

log_number log_factorial(double x) {
    int sign;
    // lgamma_r returns the sign through its argument, whereas lgamma leaves it in a global that
    // threads share.
    const double log = lgamma_r(x + 1, &sign);
    return {sign < 0, log};
}
log_decimal log_factorial(decimal_value x) {
    const decimal_value z = x + dec_one;
    // Below zero, gamma is negative where the floor of its argument is odd: at ¯0.5 the floor is
    // ¯1 and gamma is negative, at ¯1.5 it is ¯2 and gamma is positive.
    return {z < dec_zero && !is_odd(dec_floor(z)) ? false : z < dec_zero, dec_log_gamma(z)};
}
complex_value log_factorial(complex_value x) {
    // log_gamma needs a real part of at least 1/2. Smaller arguments are reflected below with z =
    // -x, whose real part is then above 1/2.
    if (x.re >= -0.5) return log_gamma({x.re + 1, x.im});
    const complex_value angle{M_PI * -x.re, M_PI * -x.im}; // Γ(z)Γ(1-z) = π÷sin πz
    const complex_value sine{std::sin(angle.re) * std::cosh(angle.im), std::cos(angle.re) * std::sinh(angle.im)};
    return scal_complex_log(complex_value{M_PI, 0} / sine) - log_gamma(-x);
}

// (!top)÷(!lower)×!other. Subtracting logarithms before the one exponential keeps the intermediate
// values in range; the result is negative when an odd number of the three factorials is.
double factorial_quotient(double top, double lower, double other) {
    const log_number t = log_factorial(top), l = log_factorial(lower), o = log_factorial(other);
    const double r = std::exp(t.log - l.log - o.log);
    return t.negative ^ l.negative ^ o.negative ? -r : r;
}
decimal_value factorial_quotient(decimal_value top, decimal_value lower, decimal_value other) {
    const log_decimal t = log_factorial(top), l = log_factorial(lower), o = log_factorial(other);
    const decimal_value r = dec_exp(t.log - l.log - o.log);
    return t.negative ^ l.negative ^ o.negative ? -r : r;
}
complex_value factorial_quotient(complex_value top, complex_value lower, complex_value other) {
    // No separate sign is needed: a complex logarithm carries it in the imaginary part.
    return scal_complex_exp(log_factorial(top) - log_factorial(lower) - log_factorial(other));
}

// Counts from here on go through logarithms; it is also the size of the table in exact_binomial.
constexpr int exact_end = 150;

// k out of y for a whole k below that end: the choices from two halves of y, so that no step exceeds the result.
template <class T> T exact_binomial(int k, T y) {
    // Choosing k from two halves means choosing i from one and k-i from the other, summed over i.
    // For 2!6 both halves are 3 and c is 1 3 3, so the sum is 1×3 + 3×1 + 3×3 = 15.
    const T one = number(y, 1), two = number(y, 2);
    if (k == 0) return one;
    if (k == 1) return y;
    const bool odd = is_whole(y) && is_odd(y);
    // An odd y splits into half and half + 1. A y that isn't whole is simply halved, as the
    // identity holds for it as well.
    const T half = odd ? (y - one) / two : y / two;
    T c[exact_end];
    c[0] = one;
    for (int i = 1; i <= k; ++i) c[i] = c[i - 1] * (half - number(y, i - 1)) / number(y, i);
    // The larger half of an odd y follows from the smaller by Pascal's rule. For 2!5, c is 1 2 1
    // and other gives 1 3 3: 1×3 + 1×1 + 2×3 = 10.
    const auto other = [&](int j) { return odd && j > 0 ? c[j] + c[j - 1] : c[j]; };
    T sum = number(y, 0);
    for (int i = 0, j = k; i < j; ++i, --j) sum = sum + (c[i] * other(j) + c[j] * other(i));
    // For even k the middle term pairs with itself and is added once.
    return k % 2 ? sum : sum + c[k / 2] * other(k / 2);
}

template <class T> T evaluate(T lower, T top, T other) {
    const T zero = number(top, 0);
    // The range is tested before to_int, which therefore gets 0 to 149.
    if (is_whole(lower) && !is_below(lower, zero) && is_below(lower, number(top, exact_end)))
        return checked(exact_binomial(to_int(lower), top));
    return checked(factorial_quotient(top, lower, other));
}

// x!y is (!y)÷(!x)×!y-x. The factorial of a negative whole number is a pole. In the divisor it makes the result 0, and
// in the dividend alone it is an error. One in each cancel out: 3!¯3 is -3!5.
template <class T> T binomial(T x, T y) {
    const T zero = number(x, 0), one = number(x, 1), rest = y - x;
    // x and y-x may trade places without changing the result. The smaller whole one becomes lower,
    // so 98!100 is computed as 2!100, with few steps.
    const bool exchange = is_whole(rest) && (is_below(rest, x) || !is_whole(x));
    const T lower = exchange ? rest : x, other = exchange ? x : rest;
    // If either of the two is whole, lower is, so this marks a pole in the divisor.
    const bool lower_negative = is_below(lower, zero) && (is_whole(rest) || is_whole(x));
    const bool top_negative = is_whole(y) && is_below(y, zero);
    const bool other_negative = is_whole(x) && is_whole(rest) && is_below(other, zero);
    if (!lower_negative && !top_negative) return other_negative ? zero : evaluate(lower, y, other);
    if (!lower_negative) domain_error();
    // A pole in the divisor with none in the dividend gives 0, as in 5!3. So do two in the divisor
    // against one in the dividend, as in ¯1!¯3.
    if (!top_negative || other_negative) return zero;
    // For 2!¯3, lower is ¯5 and other is 2, which gives 2!4 = 6; the sign changes only when other
    // is odd.
    const T r = evaluate(other, zero - one - lower, zero - one - y);
    return is_whole(other) && is_odd(other) ? zero - r : r;
}

} // namespace

double fact_factorial(double x) {
    // Tested first, so that int(x) below is in range. A NaN gets past this and is caught by
    // checked.
    if (std::fabs(x) >= 170.62437695630268) domain_error();
    if (is_whole(x)) {
        if (x < 0) domain_error();
        return whole_factorial<double>(int(x));
    }
    return checked(std::tgamma(x + 1));
}

decimal_value fact_factorial(decimal_value x) {
    if (is_whole(x)) {
        // Infinity counts as whole and is turned away here, before to_int.
        if (x < dec_zero || x > dec_from_int64(2123)) domain_error();
        return whole_factorial<decimal_value>(to_int(x));
    }
    return checked(dec_gamma(x + dec_one));
}

complex_value fact_factorial(complex_value x) {
    // On the real axis the double version takes over, with its products for whole numbers and its
    // test for poles.
    if (x.im == 0) return {fact_factorial(x.re), 0};
    return checked(scal_complex_exp(log_factorial(x)));
}

double fact_binomial(double x, double y) { return binomial(x, y); }
decimal_value fact_binomial(decimal_value x, decimal_value y) { return binomial(x, y); }
complex_value fact_binomial(complex_value x, complex_value y) {
    if (x.im == 0 && y.im == 0) return {binomial(x.re, y.re), 0};
    return binomial(x, y);
}

} // namespace zalvor
