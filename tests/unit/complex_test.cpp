#include "codes/err.h"
#include "numeric/fphelp.h"
#include "numeric/z.h"

#include <gtest/gtest.h>

using namespace zalvor;

namespace {

using z = complex_value;

void expect_near(z actual, z expected, const char* what) {
    const double margin = 1e-14 * std::max(1.0, std::hypot(expected.re, expected.im));
    EXPECT_NEAR(actual.re, expected.re, margin) << what;
    EXPECT_NEAR(actual.im, expected.im, margin) << what;
}

} // namespace

TEST(complex, values) {
    constexpr double ct = 1e-14;
    const struct {
        const char* what;
        z actual, expected;
    } cases[] = {
        {"0÷0", scal_complex_divide({0, 0}, {0, 0}, false), {1, 0}},
        {"÷0 giving 0", scal_complex_divide({3, 4}, {0, 0}, true), {0, 0}},
        {"large ÷", scal_complex_divide({1e300, 1e300}, {1e300, 1e300}, false), {1, 0}},
        {"small ÷", scal_complex_divide({1e-300, 0}, {0, 2e-300}, false), {0, -0.5}},
        {"×0J¯5", scal_complex_direction({0, -5}), {0, -1}},
        {"×¯3J4", scal_complex_direction({-3, 4}), {-0.6, 0.8}},
        {"⍟¯1", scal_complex_log({-1, 0}), {0, M_PI}},
        {"⍟ of a large one", scal_complex_log({1e308, 1e308}), {709.542782232446, M_PI_4}},
        {"*¯746J1", scal_complex_exp({-746, 1}), {0, 0}},
        {"*○0J1", scal_complex_exp({0, M_PI}), {-1, 0}},
        {"0*0", scal_complex_power({0, 0}, {0, 0}), {1, 0}},
        {"0*¯1J1", scal_complex_power({0, 0}, {-1, 1}), {0, 0}},
        {"¯4*0.5", scal_complex_power({-4, 0}, {0.5, 0}), {0, 2}},
        {"1J1*2", scal_complex_power({1, 1}, {2, 0}), {0, 2}},
        {"0J2*¯1", scal_complex_power({0, 2}, {-1, 0}), {0, -0.5}},
        {"√ of a negative", scal_complex_sqrt({-9, 0}), {0, 3}},
        {"√3J¯4", scal_complex_sqrt({3, -4}), {2, -1}},
        {"√¯3J4", scal_complex_sqrt({-3, 4}), {1, 2}},
        {"⌊0.5J0.5 tolerantly", scal_complex_floor({0.5, 0.5}, ct), {0, 1}},
        {"⌊0.5J0.5", scal_complex_floor({0.5, 0.5}, 0), {1, 0}},
        {"⌊2.999999999999999J1", scal_complex_floor({2.999999999999999, 1}, ct), {3, 1}},
        {"⌈2.000000000000001J1", scal_complex_ceiling({2.000000000000001, 1}, ct), {2, 1}},
        {"⌈¯0.2J¯0.2", scal_complex_ceiling({-0.2, -0.2}, ct), {0, 0}},
        {"⌈1.2J2", scal_complex_ceiling({1.2, 2}, ct), {2, 2}},
        {"0|z", scal_complex_residue({0, 0}, {1.5, 2}, ct), {1.5, 2}},
        {"1|0.1×30", scal_complex_residue({0.1, 0}, {3, 0}, ct), {0, 0}},
        {"2J1|5", scal_complex_residue({2, 1}, {5, 0}, ct), {0, 0}},
        {"3∨0J3", scal_complex_gcd({3, 0}, {0, 3}, ct), {3, 0}},
        {"0∨0", scal_complex_gcd({0, 0}, {0, 0}, ct), {0, 0}},
        {"0.5∨0.75", scal_complex_gcd({0.5, 0}, {0.75, 0}, ct), {0.25, 0}},
        {"10J11∨11J11", scal_complex_gcd({10, 11}, {11, 11}, ct), {1, 0}}, // quotients halfway between integers
        {"197J1∨100", scal_complex_gcd({197, 1}, {100, 0}, ct), {1, 3}},
        {"0∧3J4", scal_complex_lcm({0, 0}, {3, 4}, ct), {0, 0}},
    };
    for (const auto& c : cases) expect_near(c.actual, c.expected, c.what);
    const z large = scal_complex_exp({709.9, 0.7853981633974483});
    EXPECT_NEAR(large.re / 1.4293e308, 1, 1e-3);
}

// Any two Gaussian integers: the divisor divides both and lies in the first quadrant.
TEST(complex, gcd_divides_every_pair) {
    for (int a = -9; a <= 9; ++a)
        for (int b = -9; b <= 9; ++b)
            for (int c = 0; c <= 12; ++c) {
                const z x{double(a * 7 + c), double(b)}, y{double(c * 5), double(a - b)};
                const z g = scal_complex_gauss_gcd(x, y);
                if (g == z{0, 0}) continue;
                ASSERT_TRUE(g.re > 0 && g.im >= 0);
                for (const z n : {x, y}) {
                    const z q = scal_complex_divide(n, g, false);
                    ASSERT_NEAR(q.re, std::round(q.re), 1e-9);
                    ASSERT_NEAR(q.im, std::round(q.im), 1e-9);
                }
            }
}

TEST(complex, refusals) {
    const struct {
        const char* what;
        void (*run)();
    } cases[] = {
        {"3J4÷0", [] { scal_complex_divide({3, 4}, {0, 0}, false); }},
        {"⍟0", [] { scal_complex_log({0, 0}); }},
        {"*0J1E17", [] { scal_complex_exp({0, 1e17}); }},
        {"*709.9J0.1", [] { scal_complex_exp({709.9, 0.1}); }},
        {"0*¯1", [] { scal_complex_power({0, 0}, {-1, 0}); }},
        {"overflowing *", [] { scal_complex_power({1e200, 1}, {2, 0}); }},
        {"parts far apart", [] { scal_complex_gcd({1e20, 0}, {1, 0}, 1e-14); }},
    };
    for (const auto& c : cases) EXPECT_EQ(err_guard(c.run), err::domain) << c.what;
}

TEST(complex, tolerant_equality) {
    EXPECT_TRUE(scal_complex_tolerant_equal({1, 0}, {1 + 1e-15, 0}, 1e-14));
    EXPECT_FALSE(scal_complex_tolerant_equal({1, 0}, {1 + 1e-13, 0}, 1e-14));
    EXPECT_FALSE(scal_complex_tolerant_equal({1.7e308, 0}, {-1.7e308, 0}, 1e-14));
    EXPECT_TRUE(scal_complex_tolerant_equal({1.7e308, 1}, {1.7e308, 2}, 1e-14));
    EXPECT_FALSE(scal_complex_tolerant_equal({1e-300, 0}, {2e-300, 0}, 1e-14));
    EXPECT_TRUE(scal_complex_tolerant_equal({0, 0}, {0, 0}, 0));
}

TEST(fphelp, exceptions) {
    const auto raised = [](double a, double b, auto compute) {
        scal_clear_fp_exceptions(a, b);
        double r = compute(a, b);
        return scal_raised_fp_exceptions(r);
    };
    const auto divide = [](double a, double b) { return a / b; };
    EXPECT_EQ(raised(1e308, 10, [](double a, double b) { return a * b; }), fp_flag::overflow);
    EXPECT_EQ(raised(0, 0, divide), fp_flag::invalid);
    EXPECT_EQ(raised(1, 0, divide), fp_flag::zero_divide);
    EXPECT_EQ(raised(1e-308, 1e10, divide), 0u);
    EXPECT_EQ(scal_take_fp_exceptions(), 0u);
    EXPECT_EQ(scal_round_nearest(2.5), 2);
    EXPECT_EQ(scal_round_nearest(0.49999999999999994), 0);
}
