// Logarithms of positive numbers.
#include "kernels/kern_elementary.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

// With s = f÷2+f, ⍟1+f is f-(f*2)÷2 and s times the half square and a series in s*2.
inline doubles natural(words& doubts, doubles x) {
    constexpr double ln2_high = 0x1.62e42feep-1, ln2_low = 0x1.a39ef35793c76p-33; // products of the first are exact
    constexpr double l2 = 0x1.5555555555558p-1, l4 = 0x1.999999999531cp-2, l6 = 0x1.2492492defb07p-2,
                     l8 = 0x1.c71c62e541c4ep-3, l10 = 0x1.7462b50a97c71p-3, l12 = 0x1.39fe4eb5b695bp-3,
                     l14 = 0x1.2b5949cfe9c52p-3;
    const split_number n = split(x, doubts);
    // For f = 0.5, s is 0.2 and half_square 0.125; the series comes to about 0.0273, and 0.5 -
    // 0.125 + 0.2*(0.125 + 0.0273) gives 0.4055, which is ⍟1.5.
    const doubles f = n.scaled - 1, s = f / (2 + f), half_square = 0.5 * f * f;
    const doubles s2 = s * s, s4 = s2 * s2;
    const doubles series = s2 * (l2 + s4 * (l6 + s4 * (l10 + s4 * l14))) + s4 * (l4 + s4 * (l8 + s4 * l12));
    const doubles whole = n.exponent * ln2_high, part = f - half_square, high = whole + part;
    // The first two brackets recover what rounding took from part and from high. Algebraically
    // both are 0, so their order of operations must stay as it is.
    const doubles low =
        (f - part - half_square) + (whole - high + part) + (s * (half_square + series) + n.exponent * ln2_low);
    return high + low;
}

void logarithm(double* out, const double* items, size_t n) {
    each_register(out, n, natural, [](double x) { return __builtin_log(x); }, array_of<double>{items});
}

double natural_of(double x) {
    double r;
    logarithm(&r, &x, 1);
    return r;
}

bool logarithm_to_base(double* out, const double* bases, const double* items, size_t n, repeats single) {
    if (single == repeats::left) { // whose own logarithm is needed once
        const double base = *bases, divisor = natural_of(base);
        // Written as a negation so that a NaN base is refused too. A base of 1 would leave 0 as
        // the divisor.
        if (!(base > 0) || base == 1) return false;
        const auto kernel = [](words& doubts, doubles by, doubles x) { return natural(doubts, x) / by + 0; }; // no ¯0
        return each_pair(out, &divisor, items, n, single, kernel,
                         [](double by, double x) { return __builtin_log(x) / by; });
    }
    const auto kernel = [](words& doubts, doubles base, doubles x) {
        // The logarithm of 1 is 0 and would be the divisor, so such a lane is marked in doubts.
        doubts |= words(base == 1);
        return natural(doubts, x) / natural(doubts, base) + 0;
    };
    return each_pair(out, bases, items, n, single, kernel, [](double base, double x) {
        return !(base > 0) || base == 1 ? __builtin_inf() : natural_of(x) / natural_of(base);
    });
}

} // namespace

// A const object at namespace scope is local to its source file unless it has been declared extern
// first.
extern const logarithm_rows logarithms;
constinit const logarithm_rows logarithms = {logarithm, logarithm_to_base};

} // namespace zalvor::kernels::KERNEL_SET
