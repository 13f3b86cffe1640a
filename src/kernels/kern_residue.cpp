// Residue. Whole numbers are divided as floats, which is exact for 32 bits and several times as fast.
#include "kernels/kern_loops.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

// The compiler vectorises rounding to the nearest, but no other.
double round_down(double x) {
    const double whole = __builtin_rint(x);
    return whole - (whole > x ? 1.0 : 0.0);
}

template <class T> T whole_residue(double a, double b) { return T(b - round_down(b / a) * a); }

// A power of two keeps the low bits.
template <class T> void low_bits(T* out, T power, const T* items, size_t n) {
#pragma GCC ivdep
    for (size_t i = 0; i < n; ++i) out[i] = T(items[i] & (power - 1));
}

// A quotient within the tolerance of a whole number leaves nothing, and so does one that is out of range.
double float_residue(double a, double b, double tolerance, unsigned& lost) {
    constexpr double infinity = __builtin_inf();
    const double q = b / a, size = __builtin_fabs(q), whole = __builtin_rint(q);
    const double whole_size = __builtin_fabs(whole), larger = size > whole_size ? size : whole_size;
    const double apart = __builtin_fabs(q - whole), r = b - round_down(q) * a;
    const bool near_nothing = (whole == 0) & (size < tolerance);
    const bool near_whole = (whole != 0) & (tolerance != 0) & (apart <= tolerance * larger);
    const bool nothing = near_nothing | near_whole | !(size < infinity) | (r == a) | ((r < 0) != (a < 0));
    lost |= !nothing & !(__builtin_fabs(r) < infinity);
    return nothing ? 0 : r;
}

// Chunks without a zero on the left, nearly all, need no test for it.
template <class T, class Left, class Right, class Rule>
void each_residue(T* out, const Left& left, const Right& right, size_t n, Rule rule) {
    for (size_t start = 0; start < n; start += chunk) {
        const size_t count = chunk_at(start, n);
        const auto a = left.at(start, count);
        const auto b = right.at(start, count);
        T* const r = out + start;
        unsigned zeros = 0;
        for (size_t i = 0; i < count; ++i) zeros |= a[i] == 0;
        if (zeros) {
            for (size_t i = 0; i < count; ++i) r[i] = a[i] == 0 ? b[i] : rule(a[i], b[i]);
        } else {
#pragma GCC ivdep
            for (size_t i = 0; i < count; ++i) r[i] = rule(a[i], b[i]);
        }
    }
}

template <unsigned T>
bool residue(void* out, const void* left, const void* right, size_t n, repeats single, double tolerance) {
    using I = item<T>;
    I* const r = static_cast<I*>(out);
    const array_of<I> a{static_cast<const I*>(left)}, b{static_cast<const I*>(right)};
    const auto run = [=](const auto& x, const auto& y) {
        unsigned lost = 0;
        if constexpr (T == 5)
            each_residue(r, x, y, n, [&](double p, double q) { return float_residue(p, q, tolerance, lost); });
        else
            each_residue(r, x, y, n, [](double p, double q) { return whole_residue<I>(p, q); });
        return !lost;
    };
    if (single == repeats::left) {
        const I one = a[0];
        if constexpr (T < 5)
            if (one > 0 && (one & (one - 1)) == 0) return low_bits<I>(r, one, b.items, n), true;
        return run(repeated<I>{one}, b);
    }
    return single == repeats::right ? run(a, repeated<I>{b[0]}) : run(a, b);
}

} // namespace

extern const residue_rows residues;
constinit const residue_rows residues = {{residue<2>, residue<3>, residue<4>, residue<5>}};

} // namespace zalvor::kernels::KERNEL_SET
