// Residue and tolerant rounding. Whole numbers are divided as floats, which is exact for 32 bits and several times as
// fast.
#include "kernels/kern_loops.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

template <class T> T whole_residue(double a, double b) { return T(b - __builtin_floor(b / a) * a); }

// A power of two keeps the low bits.
template <class T> void low_bits(T* out, T power, const T* items, size_t n) {
#pragma GCC ivdep
    for (size_t i = 0; i < n; ++i) out[i] = T(items[i] & (power - 1));
}

constexpr double infinity = __builtin_inf();

// A quotient within the tolerance of a whole number leaves nothing, and so does one that is out of range. Written as
// choices between floats, which the compiler vectorises; it does not join truth values.
double float_residue(double a, double b, double tolerance) {
    const double q = b / a, size = __builtin_fabs(q), whole = __builtin_rint(q), apart = __builtin_fabs(q - whole);
    const double whole_size = __builtin_fabs(whole), larger = size > whole_size ? size : whole_size;
    const double never = tolerance == 0 ? -1 : 0;
    double r = b - __builtin_floor(q) * a;
    const double by_halves = 2 * (0.5 * b - __builtin_floor(q) * (0.5 * a)); // where the product is out of range
    r = __builtin_fabs(r) < infinity ? r : by_halves;
    r = r == a ? 0 : r;
    r = r * (a < 0 ? -1 : 1) < 0 ? 0 : r;
    const double beside_whole = apart <= tolerance * larger + never ? 0 : r;
    const double beside_nothing = size < tolerance ? 0 : r;
    r = whole == 0 ? beside_nothing : beside_whole;
    return size < infinity ? r : 0;
}

constexpr double exact_end = 9007199254740992; // 2⁵³

// The same, but the remainder of whole numbers that floats hold exactly is exact. A quotient cut towards 0 keeps the
// product within their range.
double residue_of_large(double a, double b, double tolerance) {
    const auto fraction = [](double x) { return __builtin_fabs(x) <= exact_end ? x - __builtin_rint(x) : 1; };
    const double tolerant = float_residue(a, b, tolerance), r = b - __builtin_trunc(b / a) * a;
    const double exact = r * a < 0 ? r + a : r;
    const double of_whole = fraction(b) == 0 ? exact : tolerant;
    return fraction(a) == 0 ? of_whole : tolerant;
}

// Whether the tolerance may take the remainder of whole numbers for nothing, or a product be rounded.
bool any_large(const double* items, size_t n, double tolerance) {
    const double tolerable = 0.5 / tolerance, end = tolerable < exact_end / 2 ? tolerable : exact_end / 2;
    unsigned large = 0;
    for (size_t i = 0; i < n; ++i) large |= __builtin_fabs(items[i]) > end;
    return large;
}

// Chunks without a zero on the left, nearly all, need no test for it.
template <class T, class Left, class Right, class Rule>
bool each_residue(T* out, const Left& left, const Right& right, size_t n, Rule rule) {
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
        if constexpr (std::is_floating_point_v<T>) {
            unsigned lost = 0;
            for (size_t i = 0; i < count; ++i) lost |= !(__builtin_fabs(r[i]) < infinity);
            if (lost) return false;
        }
    }
    return true;
}

// T is the code of the element type: 2 to 4 are integers, 5 is float64. False when a result is out of range.
template <unsigned T>
bool residue(void* out, const void* left, const void* right, size_t n, repeats single, double tolerance) {
    using I = item<T>;
    I* const r = static_cast<I*>(out);
    const array_of<I> a{static_cast<const I*>(left)}, b{static_cast<const I*>(right)};
    const auto run = [=](const auto& x, const auto& y) {
        return each_residue(r, x, y, n, [=](double p, double q) {
            if constexpr (T == 5)
                return float_residue(p, q, tolerance);
            else
                return whole_residue<I>(p, q);
        });
    };
    if constexpr (T == 5)
        if (any_large(a.items, single == repeats::left ? 1 : n, tolerance) ||
            any_large(b.items, single == repeats::right ? 1 : n, tolerance)) {
            const auto exact = [=](double p, double q) { return residue_of_large(p, q, tolerance); };
            if (single == repeats::left) return each_residue(r, repeated<I>{a[0]}, b, n, exact);
            if (single == repeats::right) return each_residue(r, a, repeated<I>{b[0]}, n, exact);
            return each_residue(r, a, b, n, exact);
        }
    if (single == repeats::left) {
        const I one = a[0];
        if constexpr (T < 5)
            if (one > 0 && (one & (one - 1)) == 0) {
                low_bits<I>(r, one, b.items, n);
                return true;
            }
        return run(repeated<I>{one}, b);
    }
    return single == repeats::right ? run(a, repeated<I>{b[0]}) : run(a, b);
}

// Sign 1 rounds down, -1 up. The margin only counts where whole > v. There `size` is the larger of |whole| and |v|.
template <int Sign> [[gnu::always_inline]] inline double rounded(double x, double tolerance) {
    const double v = Sign * x, whole = __builtin_rint(v);
    const double size = whole > -v ? whole : -v, margin = tolerance * (size > 1 ? size : 1);
    return Sign * (whole - (whole - v > margin ? 1.0 : 0.0));
}
template <int Sign> void round(double* out, const double* x, size_t n, double tolerance) {
#pragma GCC ivdep
    for (size_t i = 0; i < n; ++i) out[i] = rounded<Sign>(x[i], tolerance);
}

template <int Sign> bool round_to_whole(std::int32_t* out, const double* x, size_t n, double tolerance) {
    constexpr std::uint64_t sign = std::uint64_t(1) << 63, end_of_range = 0x41E0000000000000; // 2³¹
    for (size_t start = 0; start < n; start += chunk) {
        const size_t end = start + chunk_at(start, n);
        std::uint64_t beyond = 0; // has a sign once a size has reached the end
#pragma GCC ivdep
        for (size_t i = start; i < end; ++i) {
            const double whole = rounded<Sign>(x[i], tolerance);
            beyond |= (__builtin_bit_cast(std::uint64_t, whole) & ~sign) + (sign - end_of_range);
            out[i] = std::int32_t(whole);
        }
        if (beyond & sign) return false;
    }
    return true;
}

} // namespace

extern const rounding_rows rounding;
constinit const rounding_rows rounding = {
    {residue<2>, residue<3>, residue<4>, residue<5>}, round<1>, round<-1>, {round_to_whole<1>, round_to_whole<-1>}};

} // namespace zalvor::kernels::KERNEL_SET
