/*
 * Computes elementary and special functions from basic arithmetic, with fixed depths and step
 * limits. Exponential, logarithm and square root come first in the chain; log gamma, the error
 * function and the incomplete gamma function are built on them. Arguments are brought into a small
 * range, where a continued fraction or series converges fast, and then scaled back. The cosine of
 * the C library gives only first guesses for the quadrature nodes, which Newton steps refine. As
 * rounding is part of the result, even a reordered sum can change samples.
 */
#include "system/distributions/dist_math.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numbers>
#include <span>
#include <utility>

namespace zalvor {

namespace {

using std::numbers::pi;
// `undefined` is the answer for an argument outside a function's domain.
constexpr double infinity = std::numeric_limits<double>::infinity(),
                 undefined = std::numeric_limits<double>::quiet_NaN();
constexpr double root_of_pi = 1.772453850905516;

bool is_zero(double x) { return std::abs(x) < dist_epsilon; }
bool is_one(double x) { return is_zero(x - 1); }

// A continued fraction from its deepest level up to the first: level(d, the value of the levels below).
template <class Level> double continued(int first, int deepest, double at_deepest, Level level) {
    // The value at level `deepest` is given, so the loop starts one level above it: with 2 and 25,
    // d runs from 24 to 2.
    double value = at_deepest;
    for (int d = deepest - 1; d >= first; --d) value = level(double(d), value);
    return value;
}

// A negative value within epsilon of 0 stays as it is; std::floor would make it ¯1.
double dist_floor(double x) { return is_zero(x) ? x : std::floor(x); }

// Euler's continued fraction for the power series, built from the ratios x/1, x/2, x/3 of
// neighbouring terms. The depth is fixed, so dist_exp passes only arguments from -2 to 2.
double exp_of_small(double x) {
    return 1 / (1 - x / continued(2, 25, 1, [x](double d, double below) { return 1 + x / (d - 1) - x / d / below; }));
}

// Uses ln x = 2 artanh z with z = (x-1)/(x+1). The caller passes 0.5 to 2, so w is at most 1/9 and
// 25 levels are enough.
double log_near_one(double x) {
    const double z = (x - 1) / (x + 1), w = z * z;
    return 2 * z / continued(1, 25, 49, [w](double d, double below) { return (2 * d - 1) - d * d * w / below; });
}

double dist_lgamma(double x) { // by Lanczos' sum
    constexpr double log_root_of_two_pi = 0.9189385332046728, shift = 607.0 / 128 + 0.5;
    constexpr double coefficients[] = {0.9999999999999971,      57.15623566586292,       -59.59796035547549,
                                       14.136097974741746,      -0.4919138160976202,     3.399464998481189e-05,
                                       4.652362892704858e-05,   -9.837447530487956e-05,  0.0001580887032249125,
                                       -0.00021026444172410488, 0.00021743961811521265,  -0.0001643181065367639,
                                       8.441822398385275e-05,   -2.6190838401581408e-05, 3.6899182659531625e-06};
    if (is_one(x)) return 0;
    // This takes in negative arguments, too, and keeps y + 1, the first divisor of the sum, above
    // 0.
    if (x < dist_epsilon) return infinity;
    const double y = x - 1;
    double sum = coefficients[0];
    for (std::size_t k = 1; k < std::size(coefficients); ++k) sum += coefficients[k] / (y + double(k));
    return dist_log(sum) + log_root_of_two_pi + ((y + 0.5) * dist_log(y + shift) - (y + shift));
}

double dist_erf(double x) {
    if (std::isinf(x)) return std::copysign(1, x);
    if (is_zero(x)) return 0;
    if (x < 0) return -dist_erf(-x);
    const double w = x * x, y = 2 * x;
    // Far out the continued fraction is that of the complement, 1 - erf, which is tiny there.
    // Nearer to 0 the one below gives erf directly.
    if (x > 2.1)
        return 1 - 2 * dist_exp(-w) / root_of_pi /
                       (y + 2 / continued(2, 60, y, [y](double d, double below) { return y + 2 * d / below; }));
    const auto level = [w](double d, double below) { return (2 * d - 1) - 2 * w + 4 * d * w / below; };
    return dist_exp(-w) / root_of_pi * y / ((1 - 2 * w) + 4 * w / continued(2, 60, 119 - 2 * w, level));
}

double guess_erf_inv(double x) { // by Giles' polynomials
    constexpr double central[] = {2.81022636e-08, 3.43273939e-07, -3.5233877e-06, -4.39150654e-06, 0.00021858087,
                                  -0.00125372503, -0.00417768164, 0.246640727,    1.50140941},
                     tails[] = {-0.000200214257, 0.000100950558, 0.00134934322, -0.00367342844, 0.00573950773,
                                -0.0076224613,   0.00943887047,  1.00167406,    2.83297682};
    // (1 - x) * (1 + x) keeps digits that 1 - x * x would lose near ¯1 and 1. The central
    // polynomial serves w below 5, that is |x| up to about 0.9966. Both lists start with the
    // highest power, as the loop needs.
    const double w = -dist_log((1 - x) * (1 + x)), at = w < 5 ? w - 2.5 : dist_sqrt(w) - 3;
    double value = 0;
    for (const double coefficient : w < 5 ? central : tails) value = value * at + coefficient;
    return x * value;
}

struct node {
    double place, weight;
};
// Must be even: the nodes are made in pairs x and -x, and an odd degree would have one more at 0.
constexpr int legendre_degree = 50;

// Of Gauss' rule between ¯1 and 1, in pairs from the middle outwards.
std::array<node, legendre_degree> legendre_nodes() {
    constexpr int n = legendre_degree, refinements = 8;
    std::array<node, n> nodes;
    for (int pair = 0; pair < n / 2; ++pair) {
        // A guess close to the root, counted from the middle: pair 0 starts near 0.031. Newton's
        // rule then refines it in long double.
        long double x = std::cos(pi * (n / 2 - pair - 0.25) / (n + 0.5)), slope = 0;
        for (int step = 0; step < refinements; ++step) {
            // Starts with the Legendre polynomials of degree 1 and 0. Each pass makes the next
            // degree, and exchange moves the former value to `before`, which the slope needs, too.
            long double value = x, before = 1;
            for (int k = 2; k <= n; ++k)
                before = std::exchange(value, ((2 * k - 1) * x * value - (k - 1) * before) / k);
            slope = n * (x * value - before) / (x * x - 1);
            x -= value / slope;
        }
        const auto weight = double(2 / ((1 - x * x) * slope * slope));
        nodes[2 * pair] = {-double(x), weight};
        nodes[2 * pair + 1] = {double(x), weight};
    }
    return nodes;
}

// Integrates the gamma density over the stretch that matters. For a = 100 and x = 120 the
// deviation is 10: high is min(120, 100 + 8 * 10) = 120 and low is 100 - 9 * 10 = 10.
double inc_gamma_by_quadrature(double a, double x) {
    static const auto nodes = legendre_nodes();
    // The larger the shape, the more standard deviations on either side of it are taken in.
    const auto passed = [a](std::initializer_list<double> steps) {
        return double(std::ranges::count_if(steps, [a](double s) { return a > s; }));
    };
    const double deviation = dist_sqrt(a), log_gamma = dist_lgamma(a);
    const double high = std::min(x, a + (5 + passed({50, 70, 90, 300, 800})) * deviation);
    const double low = std::max(0.0, std::min(x, a) - (4 + passed({30, 40, 50, 70, 90, 300, 800})) * deviation);
    double sum = 0;
    // Backwards means from the outermost nodes, which have the smallest weights, so small terms
    // are added first and lose less to rounding.
    for (auto n = nodes.rbegin(); n != nodes.rend(); ++n) {
        const double t = (high - low) * n->place / 2 + (high + low) / 2;
        // The power, the exponential and the gamma function are joined in one exponent, as each
        // alone could overflow for a large shape.
        sum += dist_exp((a - 1) * dist_log(t) - t - log_gamma) * ((high - low) * n->weight / 2);
    }
    return sum;
}

} // namespace

// By repeated squaring. For n = 13 product starts as x and becomes x^5, base ends as x^8, and
// their product is x^13.
double dist_ipow(double x, std::int64_t n) {
    if (n < 0) return 1 / dist_ipow(x, -n);
    if (n <= 1) return n == 0 ? 1 : x;
    double product = n % 2 ? x : 1, base = x * x;
    for (n /= 2; n > 1; n /= 2, base *= base)
        if (n % 2) product *= base;
    return base * product;
}

double dist_exp(double x) {
    constexpr double beyond_range = 1000;
    if (std::isnan(x)) return x;
    // Also takes the infinities, and keeps `whole` small enough for the cast to an integer.
    if (std::abs(x) > beyond_range) return x < 0 ? 0 : infinity;
    if (is_zero(x)) return 1;
    if (std::abs(x) < 2) return exp_of_small(x);
    double whole = dist_floor(x), rest = x - whole;
    // Brings the rest nearer to 0 for positive x: 2.7 becomes 3 and -0.3. For -2.5 the floor is -3
    // with rest 0.5, which becomes -4 and 1.5.
    if (rest >= 0.5) {
        whole += std::copysign(1, x); // below 0 the rest becomes 1.5 to 2, which exp_of_small takes, too
        rest -= std::copysign(1, x);
    }
    return dist_ipow(std::numbers::e, std::int64_t(whole)) * exp_of_small(rest);
}

double dist_log(double x) {
    using namespace std::numbers;
    constexpr double of_digits[] = {0,
                                    0,
                                    ln2,
                                    1.0986122886681098,
                                    2 * ln2,
                                    1.6094379124341003,
                                    1.791759469228055,
                                    1.9459101490553132,
                                    2.0794415416798357,
                                    2.1972245773362196,
                                    ln10};
    // Written as a negation so that NaN is caught as well.
    if (!(x >= 0)) return undefined;
    if (x < dist_epsilon) return -infinity;
    if (is_one(x)) return 0;
    // Without this the division by 10 below would never end.
    if (x == infinity) return x;
    if (x >= 0.5 && x <= 1.5) return log_near_one(x);
    int tens = 0;
    for (; x < 1; --tens) x *= 10;
    for (; x > 10; ++tens) x /= 10;
    // x is now from 1 to 10, and exactly 10 is possible, hence the last entry of the table. For
    // 250, tens is 2, x is 2.5 and digit is 2, which gives 2 ln 10 + ln 2 + ln 1.25.
    const int digit = int(x);
    return tens * ln10 + (log_near_one(x / digit) + of_digits[digit]);
}

double dist_log1p(double x) {
    // For small x the sum x + 1 drops digits of x, so the series up to x^5 is used; at 1e-4 the
    // next term is below double precision.
    if (!(std::abs(x) <= 1e-4)) return dist_log(x + 1);
    return (((x * x / 5 - x / 4) * x + x / 3) * x - x / 2) * x + x;
}

double dist_sqrt(double x) {
    constexpr int most_steps = 100;
    if (!(x >= 0)) return undefined;
    if (x == infinity) return x;
    if (is_zero(x)) return 0;
    double scale = 1;
    // Quarters x and doubles the scale: 100 becomes 1.5625 with scale 8, and 1.25 * 8 = 10.
    // Infinity must be gone by now, or this wouldn't end.
    for (; x > 4; x /= 4) scale *= 2;
    if (is_one(x)) return x * scale;
    double y = x / 2;
    for (int step = 0; step < most_steps && std::abs(y - x / y) / (1 + y) >= dist_epsilon; ++step) y = (x / y + y) / 2;
    return y * scale;
}

double dist_tan(double x) {
    constexpr double at_the_pole = 1.633124e+16;
    if (is_zero(x)) return 0;
    if (x < 0) return -dist_tan(-x);
    // Rounding can leave a large x above pi after one reduction, so a second is allowed; if that
    // isn't enough, the result is undefined.
    for (int reductions = 0; x > pi; x -= pi * dist_floor(x / pi))
        if (++reductions > 2) return undefined;
    // Near the pole the series of -1/tan(y) is used, y being the distance from pi/2.
    if (x > 1.55 && x < 1.6) {
        const double y = x - pi / 2, square = y * y;
        if (is_zero(y)) return at_the_pole;
        return y / 3 + 2 * (square * square * y) / 945 + square * square * square * y / 4725 + square * y / 45 - 1 / y;
    }
    int depth = x > 1 ? 35 : 25;
    if (x > 1.4) depth = 45;
    return x / continued(1, depth, 2 * depth - 1, [x](double d, double below) { return (2 * d - 1) - x * x / below; });
}

double dist_factorial(std::int64_t n) {
    double product = 1;
    // Stops at infinity, which 171! reaches, so a huge n costs no time. Below 2 the result is 1.
    for (std::int64_t k = 2; k <= n && product != infinity; ++k) product *= double(k);
    return product;
}

double dist_erf_inv(double x) {
    constexpr int corrections = 55; // by Halley's rule
    if (!(std::abs(x) <= 1)) return undefined;
    if (is_one(std::abs(x))) return std::copysign(infinity, x);
    double v = guess_erf_inv(x), slope = dist_exp(-v * v);
    // `slope` is that of erf without the factor 2÷√π, and where the step before began: both only cost more steps. Its
    // own derivative is -2 * v * slope.
    for (int step = 0; step < corrections; ++step) {
        // Halley's divisor comes to 1 + v * r. The clamp keeps it positive and near 1, so a step
        // lies between r / 1.2 and r / 0.8.
        const double r = (dist_erf(v) - x) / slope, bend = std::clamp(1 - -2 * v * slope / slope * (r / 2), 0.8, 1.2);
        if (r == 0) break;
        slope = dist_exp(-v * v);
        v -= r / bend;
    }
    return v;
}

double dist_inc_gamma(double a, double x) {
    if (!(a >= 0) || std::isnan(x)) return undefined;
    if (x < dist_epsilon) return 0;
    if (a < dist_epsilon) return 1;
    // Large shapes with x up to three times the shape go to quadrature. The rest is split below: a
    // = 2 takes the lower fraction for x = 5 and the upper one for x = 20.
    if (a >= 10 && x / a <= 3) return inc_gamma_by_quadrature(a, x);
    const double density = dist_exp(a * dist_log(x) - x - dist_lgamma(a));
    if (a < 10 && x - a < 10)
        return density / continued(1, 55, a + 54, [=](double d, double below) {
                   return (a + d - 1) + (int(d) % 2 ? -(a - 1 + (d + 1) / 2) * x : d / 2 * x) / below;
               });
    // This fraction gives the upper part, so the result is its complement.
    return 1 - density / continued(1, 100, 199 - a + x,
                                   [=](double d, double below) { return (2 * d - 1) - a + x + d * (a - d) / below; });
}

} // namespace zalvor
