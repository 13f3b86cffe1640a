/*
 * Turns words of a random generator into samples of continuous and discrete distributions. Some
 * functions put one uniform draw through the inverse of a distribution function, while normal and
 * gamma samples come from rejection loops and serve as parts of others. The draws come from the
 * caller's generator in a fixed order, so adding, dropping or swapping one changes the samples
 * that a given state yields.
 */
#include "system/distributions/samplers.h"

#include "memory/heap/long_work.h"
#include "system/distributions/dist_math.h"

#include <cmath>
#include <limits>
#include <numbers>

namespace zalvor {

namespace {

double dist_canonical(random_draws& from) { // from 0 to 1, both included
    // Rounded twice. A plain double(word) would change the last digit of one draw in twelve.
    const auto bits = double(std::int64_t(from.rnd_draw_bits64()));
    // A negative signed value stands for the word plus 2^64. The highest word converts to -1, and
    // -1 + 2^64 rounds up to 2^64, so the result can be exactly 1.
    return (bits < 0 ? bits + 0x1p64 : bits) * 0x1p-64;
}

// Zero is raised to the smallest positive double so that its logarithm stays finite; 1 can still
// come out.
double unit(random_draws& from) { return std::max(dist_canonical(from), std::numeric_limits<double>::denorm_min()); }

double dist_std_normal(random_draws& from) { // by the polar method
    for (;;) {
        const double x = 2 * dist_canonical(from) - 1, y = 2 * dist_canonical(from) - 1, s = x * x + y * y;
        // Points outside the unit circle are drawn again, and s = 0 would divide by zero. The
        // second normal that y could give is dropped, so no state stays between calls.
        if (s < 1 && s > 0) return x * std::sqrt(-2 * std::log(s) / s);
    }
}

double dist_qnorm(double p, double mean, double deviation) {
    return dist_erf_inv(2 * p - 1) * deviation * std::numbers::sqrt2 + mean;
}

constexpr double highest_rate_by_terms = 10;

double dist_ppois(double k, double rate) {
    if (rate > highest_rate_by_terms) return 1 - dist_inc_gamma(k + 1, rate);
    double sum = 0;
    for (auto i = std::int64_t(k); i >= 1; --i) sum += dist_ipow(rate, i) / dist_factorial(i);
    return dist_exp(-rate) * (sum + 1);
}

double dist_qpois_search(double u, double rate, double k) {
    for (double before = -1;; ++k) {
        ws_work_on();
        const double so_far = dist_ppois(k, rate);
        // The total may stand still at 0 far below the rate, so standing still ends the search
        // only above it.
        if (u < so_far || (k > rate && so_far == before) || k + 1 == k)
            return k; // or rounding keeps it below u for ever
        before = so_far;
    }
}

} // namespace

double dist_rgamma(random_draws& from, double shape, double scale) { // by Marsaglia and Tsang
    double boost = 1;
    // A sample for shape + 1 times u to the power 1 / shape has the wanted shape: 0.5 becomes 1.5
    // with boost u squared.
    for (; shape <= 1; ++shape) boost *= std::pow(unit(from), 1 / shape);
    const double d = shape - 1.0 / 3, q = 1.0 / 3 / std::sqrt(d);
    for (;;) {
        const double z = dist_std_normal(from);
        if (z <= -1 / q) continue;
        const double v = std::pow(1 + q * z, 3);
        if ((std::log(v) + (1 - v)) * d + 0.5 * z * z > std::log(unit(from))) return boost * (v * d * scale);
    }
}

double dist_beta_draws(random_draws& from, double a, double b) {
    if (b == 1) return a == 1 ? from.fraction() : std::pow(from.fraction(), 1 / a);
    if (a == 1) return 1 - std::pow(from.fraction(), 1 / b);
    const double x = dist_rgamma(from, a, 1);
    return x / (dist_rgamma(from, b, 1) + x);
}

double dist_rbern(random_draws& from, double p) { return unit(from) <= p; }

double dist_rbinom(random_draws& from, double trials, double p) {
    double successes = 0;
    for (; trials > 0; --trials) {
        ws_work_on();
        successes += dist_rbern(from, p);
    }
    return successes;
}

double dist_rcauchy(random_draws& from, double location, double scale) {
    return dist_tan(std::numbers::pi * (unit(from) - 0.5)) * scale + location;
}

double dist_rexp(random_draws& from, double rate) { return -dist_log(1 - unit(from)) / rate; }

double dist_rf(random_draws& from, double d1, double d2) {
    const double above = dist_rgamma(from, d1 / 2, 2);
    return d2 / d1 * above / dist_rgamma(from, d2 / 2, 2);
}

double dist_rlaplace(random_draws& from, double location, double scale) {
    const double side = unit(from) - 0.5;
    // With u = 1 the logarithm is taken of 0, so a scale of 0 answers before that could spoil the
    // product.
    return scale == 0 ? location : location - dist_log(1 - 2 * std::abs(side)) * std::copysign(1, side) * scale;
}

double dist_rlogis(random_draws& from, double location, double scale) {
    const double u = unit(from);
    return scale == 0 ? location : dist_log(u / (1 - u)) * scale + location;
}

double dist_rnorm(random_draws& from, double mean, double deviation) {
    return dist_std_normal(from) * deviation + mean;
}
double dist_rlnorm(random_draws& from, double mean, double deviation) {
    return dist_exp(dist_rnorm(from, mean, deviation));
}

double dist_rpois(random_draws& from, double rate) {
    constexpr double lowest_rate_by_guess = 11, guess_too_high_by = 3;
    const double u = unit(from);
    if (rate < dist_epsilon) return 0;
    if (u == 1) return std::numeric_limits<double>::infinity();
    // The search only goes up, so it starts 3 below the normal estimate: rate 25 and u = 0.5 start
    // at 22.
    const double guess = rate < lowest_rate_by_guess ? 0 : dist_qnorm(u, rate, dist_sqrt(rate)) - guess_too_high_by;
    return dist_qpois_search(u, rate, std::trunc(std::max(0.0, guess)));
}

double dist_rt(random_draws& from, double degrees) {
    const double z = dist_std_normal(from);
    return z / std::sqrt(dist_rgamma(from, degrees / 2, 2) / degrees);
}

double dist_rweibull(random_draws& from, double shape, double scale) {
    // For tiny draws 1 - u would round to 1 and lose them, which log1p avoids.
    return dist_exp(dist_log(-dist_log1p(-unit(from))) * (1 / shape)) * scale;
}

} // namespace zalvor
