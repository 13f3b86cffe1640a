// Logarithms of positive numbers.
#include "kernels/elementary/kern_elementary.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

// Takes natural logarithms of an array, or logarithms to a base as quotients of two natural ones.
// The vector kernels mark doubtful items, which the scalar lambdas then work out. The table at the
// end offers the array loop and the one with bases.
void logarithm(double* out, const double* items, size_t n) {
    const auto kernel = [](words& doubts, doubles x) { return natural(doubts, x); };
    each_register(out, n, kernel, [](double x) { return __builtin_log(x); }, array_of<double>{items});
}

double natural_of(double x) {
    double r;
    logarithm(&r, &x, 1);
    return r;
}

bool logarithm_to_base(double* out, const double* bases, const double* items, size_t n, repeats single) {
    if (single == repeats::left) { // whose own logarithm is needed once
        const double base = *bases, divisor = natural_of(base);
        // Tested before anything is written to out; the negated comparison refuses a NaN base too.
        if (!(base > 0) || base == 1) return false;
        const auto kernel = [](words& doubts, doubles by, doubles x) { return natural(doubts, x) / by + 0; }; // no ¯0
        return each_pair(out, &divisor, items, n, single, kernel,
                         [](double by, double x) { return __builtin_log(x) / by; });
    }
    const auto kernel = [](words& doubts, doubles base, doubles x) {
        // The logarithm of base 1 is 0, so such a pair must reach the scalar lambda instead of
        // being divided.
        doubts |= words(base == 1);
        return natural(doubts, x) / natural(doubts, base) + 0;
    };
    return each_pair(out, bases, items, n, single, kernel, [](double base, double x) {
        // Infinity makes each_pair answer false.
        return !(base > 0) || base == 1 ? __builtin_inf() : natural_of(x) / natural_of(base);
    });
}

} // namespace

extern const logarithm_rows logarithms;
constinit const logarithm_rows logarithms = {logarithm, logarithm_to_base};

} // namespace zalvor::kernels::KERNEL_SET
