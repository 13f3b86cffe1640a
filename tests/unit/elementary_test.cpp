// Elementary functions: how far their kernels are from the true values at most, and that every set gives the same
// digits for an item alone as among others.
#include "kernels/kern_table.h"

#include <cmath>
#include <gtest/gtest.h>
#include <random>
#include <vector>

using namespace zalvor::kernels;

namespace {

using floats = std::vector<double>;

// In units of the last place of the true value.
double error_of(double result, long double exact) {
    // frexp writes the true value as m×2^exponent with m from 0.5 up to 1, so the last of a
    // double's 53 bits is worth 2^(exponent - 53). For a true value of 1 the exponent is 1, and a
    // result of 1 + 2^-52 has an error of 1.
    int exponent;
    std::frexp(double(exact), &exponent);
    return std::abs(double(std::ldexp(result - exact, 53 - exponent)));
}

// The seed is fixed, so each run of the tests sees the same items, and two spreads take the same
// fractions of their ranges at the same index.
floats spread(double from, double to) {
    // Leaves 3 items over after groups of 8, so what follows the last full vector is computed as
    // well.
    constexpr std::size_t count = 40003;
    std::mt19937_64 random(1);
    std::uniform_real_distribution<double> some(from, to);
    floats x(count);
    for (double& v : x) v = some(random);
    return x;
}

// run(rows, out, first item, count) computes some of the items by the kernels of a set.
template <class Run, class Exact> void check(std::size_t count, double greatest_error, Run run, Exact exact) {
    // Keeps the results of the first set that runs here. Later sets must equal them to the last
    // digit, which is why the error is measured on these alone.
    floats first;
    for (const kernel_set set : {kernel_set::baseline, kernel_set::avx2, kernel_set::avx512}) {
        if (!kern_set_runs(set)) continue;
        const kernel_table& rows = kern_rows_of(set);
        floats together(count), alone(count);
        run(rows, together.data(), 0, count);
        for (std::size_t i = 0; i < count; ++i) run(rows, &alone[i], i, 1);
        // A NaN fails here, as it does not equal itself; std::max below would pass over it.
        EXPECT_EQ(together, alone);
        if (first.empty()) first = together;
        EXPECT_EQ(together, first);
    }
    double error = 0;
    for (std::size_t i = 0; i < count; ++i) error = std::max(error, error_of(first[i], exact(i)));
    EXPECT_LE(error, greatest_error);
}

} // namespace

// The errors are those found among some millions of items, rounded up.
TEST(Elementary, CircleFunctionsAreCloseToTheTruth) {
    // A negative number stands for the inverse of the function with the positive one. The sizes
    // are ends of ranges: 705 keeps sinh and cosh below the greatest double, which they pass a
    // little after 710.
    const struct {
        int function;
        long double (*exact)(long double);
        double greatest_error;
        std::vector<double> sizes;
    } functions[] = {{1, sinl, 0.8, {1e-5, 1, 25, 1e6, 1e12}},    {2, cosl, 0.8, {1e-5, 1, 25, 1e6, 1e12}},
                     {3, tanl, 0.95, {1e-5, 1, 25, 1e6, 1e12}},   {7, tanhl, 2.3, {1e-5, 1, 25, 1e6}},
                     {-1, asinl, 0.95, {1e-5, 0.5, 1}},           {-2, acosl, 0.95, {1e-5, 0.5, 1}},
                     {-3, atanl, 0.95, {1e-5, 0.5, 3, 1e12}},     {5, sinhl, 1.4, {1e-5, 1, 3, 30, 705}},
                     {6, coshl, 1.4, {1e-5, 1, 3, 30, 705}},      {-5, asinhl, 1.05, {1e-5, 1, 3, 1e3, 1e301}},
                     {-6, acoshl, 2.0, {1.00001, 3, 1e3, 1e301}}, {-7, atanhl, 0.75, {1e-5, 0.2, 1}}};
    for (const auto& f : functions)
        for (const double size : f.sizes) {
            // acosh has real values from 1 up, so its range begins there; the others run from
            // -size to size.
            const floats x = spread(f.exact == acoshl ? 1 : -size, size);
            check(
                x.size(), f.greatest_error,
                [&](const kernel_table& rows, double* out, std::size_t i, std::size_t n) {
                    // Adding last_circle moves the negative function numbers to indexes from 0 up.
                    EXPECT_TRUE(rows.circle[f.function + last_circle](out, &x[i], n));
                },
                [&](std::size_t i) { return f.exact(x[i]); });
        }
}

TEST(Elementary, LogarithmsAndPowersAreCloseToTheTruth) {
    for (const double size : {1e-310, 1.0, 2.0, 1e300}) {
        // The first size makes subnormal items. Exponents within ±0.9 keep the powers in range:
        // 1e300 gives at most 1e270.
        const floats x = spread(size / 1e3, size), y = spread(-0.9, 0.9);
        check(
            x.size(), 0.75,
            [&](const kernel_table& rows, double* out, std::size_t i, std::size_t n) { rows.logarithm(out, &x[i], n); },
            [&](std::size_t i) { return std::log(static_cast<long double>(x[i])); });
        check(
            x.size(), 0.52,
            [&](const kernel_table& rows, double* out, std::size_t i, std::size_t n) {
                EXPECT_TRUE(rows.power(out, &x[i], &y[i], n, repeats::none));
            },
            [&](std::size_t i) { return std::pow(static_cast<long double>(x[i]), static_cast<long double>(y[i])); });
    }
}

TEST(Elementary, WholePowersAreExact) {
    constexpr double exact_end = 0x1p53;
    // Powers up to 2^53 are whole numbers that a double holds exactly, so the running product is
    // the true value. For base 3 the last one tested is 3^33.
    for (double base = 2; base < 100; ++base)
        for (double exponent = 1, power = base; power <= exact_end; ++exponent, power *= base) {
            double result;
            EXPECT_TRUE(kern_table.power(&result, &base, &exponent, 1, repeats::none));
            EXPECT_EQ(result, power);
        }
}

TEST(Elementary, MagnitudesAreCloseToTheTruth) {
    for (const double size : {1e-160, 1.0, 1e170}) {
        // Items are pairs of real and imaginary part, so 40003 doubles make 20001 numbers. Squares
        // of parts near 1e170 overflow and those near 1e-160 lose their digits, so a plain root of
        // the sum of squares would fail here.
        const floats x = spread(-size, size);
        check(
            x.size() / 2, 0.6,
            [&](const kernel_table& rows, double* out, std::size_t i, std::size_t n) {
                rows.complex_magnitude(out, &x[2 * i], n);
            },
            [&](std::size_t i) { return hypotl(x[2 * i], x[2 * i + 1]); });
    }
}
