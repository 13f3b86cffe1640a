// The six comparisons. Relations are computed into bytes, which the compiler vectorises for every pair of types, and
// then packed into bits while they are still in the first-level cache.
#include "kernels/kern_loops.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

constexpr double infinity = __builtin_inf();
constexpr double largest = __DBL_MAX__;
constexpr double nearly_largest = 1.7976931340251996e308; // no ⎕CT makes a smaller one than this equal to the largest

double magnitude(double v) { return __builtin_fabs(v); }
double larger(double a, double b) { return a > b ? a : b; }

// Several doubles at once.
#ifdef __AVX2__
using doubles = __m256d;
doubles load(const double* items) { return _mm256_loadu_pd(items); }
doubles all(double v) { return _mm256_set1_pd(v); }
doubles magnitude(doubles v) { return _mm256_andnot_pd(all(-0.0), v); }
doubles larger(doubles a, doubles b) { return _mm256_max_pd(a, b); }
template <class Truths> unsigned signs(Truths t) { return unsigned(_mm256_movemask_pd(doubles(t))); }
#else
using doubles = __m128d;
doubles load(const double* items) { return _mm_loadu_pd(items); }
doubles all(double v) { return _mm_set1_pd(v); }
doubles magnitude(doubles v) { return _mm_andnot_pd(all(-0.0), v); }
doubles larger(doubles a, doubles b) { return _mm_max_pd(a, b); }
template <class Truths> unsigned signs(Truths t) { return unsigned(_mm_movemask_pd(doubles(t))); }
#endif

// exact and tolerant say whether a stands in the relation to b, for single items or for `doubles`. The larger magnitude
// scales the tolerance, so nothing but 0 equals 0; the ordered relations are false, or true when they include equality,
// for tolerantly equal values.
struct less {
    static constexpr compare_op op = op_less;
    template <class T> static auto exact(T a, T b) { return a < b; }
    template <class T> static auto tolerant(T a, T b, T t) { return b - a > t * larger(larger(T{}, b), -a); }
};
struct less_equal {
    static constexpr compare_op op = op_less_equal;
    template <class T> static auto exact(T a, T b) { return a <= b; }
    template <class T> static auto tolerant(T a, T b, T t) { return a - b <= t * larger(larger(T{}, a), -b); }
};
struct equal {
    static constexpr compare_op op = op_equal;
    template <class T> static auto exact(T a, T b) { return a == b; }
    template <class T> static auto tolerant(T a, T b, T t) {
        return magnitude(a - b) <= t * larger(magnitude(a), magnitude(b));
    }
};
struct greater_equal {
    static constexpr compare_op op = op_greater_equal;
    template <class T> static auto exact(T a, T b) { return a >= b; }
    template <class T> static auto tolerant(T a, T b, T t) { return less_equal::tolerant(b, a, t); }
};
struct greater {
    static constexpr compare_op op = op_greater;
    template <class T> static auto exact(T a, T b) { return a > b; }
    template <class T> static auto tolerant(T a, T b, T t) { return less::tolerant(b, a, t); }
};
struct not_equal {
    static constexpr compare_op op = op_not_equal;
    template <class T> static auto exact(T a, T b) { return a != b; }
    template <class T> static auto tolerant(T a, T b, T t) {
        return magnitude(a - b) > t * larger(magnitude(a), magnitude(b));
    }
};

// Packs the bytes that relation(start, count, masks) writes for each chunk. The result may be an operand's data: the
// bits of a chunk never reach items that are still to be read.
template <class Relation> void run(byte* out, size_t n, Relation relation) {
    alignas(32) byte masks[chunk];
    for (size_t start = 0; start < n; start += chunk) {
        const size_t count = chunk_at(start, n);
        relation(start, count, masks);
        pack_bits(out + start / 8, masks, count);
    }
}

// The same for doubles, where relation(i) compares several from i on. It answers for whole words of 64 items only and
// returns how many these are.
template <class Relation> size_t run_words(byte* out, size_t n, Relation relation) {
    constexpr size_t lanes = sizeof(doubles) / sizeof(double);
    size_t start = 0;
    for (; start + 64 <= n; start += 64) {
        std::uint64_t bits = 0;
        for (size_t i = 0; i < 64; i += lanes) bits |= std::uint64_t(signs(relation(start + i))) << i;
        bits = mirror_each_byte(bits);
        __builtin_memcpy(out + start / 8, &bits, 8);
    }
    return start;
}

template <class Op> size_t words_of_arrays(byte* out, const double* a, const double* b, size_t n, double tolerance) {
    if (tolerance == 0) return run_words(out, n, [=](size_t i) { return Op::exact(load(a + i), load(b + i)); });
    const doubles t = all(tolerance);
    return run_words(out, n, [=](size_t i) { return Op::tolerant(load(a + i), load(b + i), t); });
}

// T1 and T2 are element types as memory/pocket.h numbers them: 1 boolean, 2 to 4 int8 to int32, 5 float64.
template <class Op, unsigned T1, unsigned T2>
void arrays(byte* out, const void* first, const void* second, size_t n, double tolerance) {
    using T = item<T2>;
    const T* b = static_cast<const T*>(second);
    if constexpr (T1 == 5 && T2 == 5) {
        const double* const a = static_cast<const double*>(first);
        const size_t done = words_of_arrays<Op>(out, a, b, n, tolerance);
        out += done / 8, first = a + done, b += done, n -= done;
    }
    with_array<T1>(first, [=](auto operand) {
        run(out, n, [=](size_t start, size_t count, byte* masks) {
            const auto a = operand.at(start, count);
            const T* const y = b + start;
            if constexpr (T2 == 5) {
                if (tolerance != 0) {
                    for (size_t i = 0; i < count; ++i) masks[i] = Op::tolerant(double(a[i]), y[i], tolerance) ? 255 : 0;
                    return;
                }
            }
            for (size_t i = 0; i < count; ++i) masks[i] = Op::template exact<T>(a[i], y[i]) ? 255 : 0;
        });
    });
}

void fill(byte* out, size_t n, bool value) { __builtin_memset(out, value ? 255 : 0, (n + 7) / 8); }

template <class Op, class T> void against(byte* out, T value, const T* items, size_t n) {
    if constexpr (std::is_same_v<T, double>) {
        const size_t done = run_words(out, n, [=](size_t i) { return Op::exact(all(value), load(items + i)); });
        out += done / 8, items += done, n -= done;
    }
    run(out, n, [=](size_t start, size_t count, byte* masks) {
        const T* const x = items + start;
        for (size_t i = 0; i < count; ++i) masks[i] = Op::exact(value, x[i]) ? 255 : 0;
    });
}

// The ends of the doubles that are tolerantly equal to v.
double lower_bound(double v, double tolerance) {
    if (v == 0 || tolerance == 0) return v;
    if (v < -nearly_largest && -largest - v >= tolerance * -largest) return -infinity;
    double low = v - magnitude(v) * tolerance;
    if (v - low > tolerance * (low < 0 ? -low : v)) { // rounded outwards: one step back towards v
        std::int64_t bits;
        __builtin_memcpy(&bits, &low, 8);
        bits += low < 0 ? -1 : 1;
        __builtin_memcpy(&low, &bits, 8);
    }
    return low;
}
double upper_bound(double v, double tolerance) { return -lower_bound(-v, tolerance); }

// A single item against whole numbers: the bound becomes the nearest whole number on the right side of it, and beyond
// the type's range every answer is the same.
template <class Op, class T> void against_integers(byte* out, double v, const T* items, size_t n, double tolerance) {
    constexpr double lowest = -double(1ULL << (sizeof(T) * 8 - 1)), highest = -lowest - 1;
    if constexpr (Op::op == op_equal || Op::op == op_not_equal) {
        const double whole = __builtin_rint(v);
        const bool possible = whole >= lowest && whole <= highest &&
                              magnitude(v - whole) <= tolerance * larger(magnitude(v), magnitude(whole));
        if (!possible) return fill(out, n, Op::op == op_not_equal);
        against<Op, T>(out, T(whole), items, n);
    } else if constexpr (Op::op == op_less || Op::op == op_greater_equal) {
        const double whole = __builtin_floor(upper_bound(v, tolerance));
        if (whole < lowest || whole >= highest) return fill(out, n, (whole < lowest) == (Op::op == op_less));
        against<Op, T>(out, T(whole), items, n);
    } else {
        const double whole = __builtin_ceil(lower_bound(v, tolerance));
        if (whole <= lowest || whole > highest) return fill(out, n, (whole <= lowest) == (Op::op == op_less_equal));
        against<Op, T>(out, T(whole), items, n);
    }
}

// The tolerance is folded into one or two bounds, so that the items are compared exactly.
template <class Op> void against_floats(byte* out, double v, const double* items, size_t n, double tolerance) {
    const double low = lower_bound(v, tolerance), high = upper_bound(v, tolerance);
    if constexpr (Op::op == op_equal || Op::op == op_not_equal) {
        if (low == high) return against<Op, double>(out, v, items, n);
        constexpr byte inside = Op::op == op_equal ? 255 : 0;
        const size_t done = run_words(out, n, [=](size_t i) {
            const doubles x = load(items + i);
            const auto between = (x >= all(low)) & (x <= all(high));
            return inside ? between : ~between;
        });
        out += done / 8, items += done, n -= done;
        run(out, n, [=](size_t start, size_t count, byte* masks) {
            const double* const x = items + start;
            for (size_t i = 0; i < count; ++i) masks[i] = (x[i] >= low) & (x[i] <= high) ? inside : 255 - inside;
        });
    } else {
        against<Op, double>(out, Op::op == op_less || Op::op == op_greater_equal ? high : low, items, n);
    }
}

template <class Op, unsigned T1, unsigned T2>
void single(byte* out, const void* first, const void* second, size_t n, double tolerance) {
    const item<T2>* const items = static_cast<const item<T2>*>(second);
    const double v = *static_cast<const item<T1>*>(first);
    if constexpr (T2 == 5)
        against_floats<Op>(out, v, items, n, tolerance);
    else
        against_integers<Op>(out, v, items, n, T1 == 5 ? tolerance : 0);
}

template <class Op, unsigned T2> constexpr void column(compare_rows& rows) {
    auto& row = rows.compare[Op::op];
    row[0][T2 - 2] = arrays<Op, 1, T2>;
    row[1][T2 - 2] = arrays<Op, 2, T2>;
    if constexpr (T2 >= 3) row[2][T2 - 2] = arrays<Op, 3, T2>;
    if constexpr (T2 >= 4) row[3][T2 - 2] = arrays<Op, 4, T2>;
    if constexpr (T2 == 5) row[4][T2 - 2] = arrays<Op, 5, T2>;
    row[5][T2 - 2] = single<Op, 2, T2>;
    row[6][T2 - 2] = single<Op, 3, T2>;
    row[7][T2 - 2] = single<Op, 4, T2>;
    row[8][T2 - 2] = single<Op, 5, T2>;
}
template <class Op> constexpr void row(compare_rows& rows) {
    column<Op, 2>(rows);
    column<Op, 3>(rows);
    column<Op, 4>(rows);
    column<Op, 5>(rows);
}

constexpr compare_rows make_rows() {
    compare_rows rows{};
    row<less>(rows);
    row<less_equal>(rows);
    row<equal>(rows);
    row<greater_equal>(rows);
    row<greater>(rows);
    row<not_equal>(rows);
    return rows;
}

} // namespace

extern const compare_rows compare;
constinit const compare_rows compare = make_rows();

} // namespace zalvor::kernels::KERNEL_SET
