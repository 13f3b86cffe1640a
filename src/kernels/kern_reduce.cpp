// Sums, extremes and folds of runs of items.
#include "kernels/kern_loops.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

// Partial sums in 32 bits vectorise well and cannot overflow within a run of these lengths.
template <class T> constexpr size_t safe_run = sizeof(T) == 1 ? 1 << 23 : sizeof(T) == 2 ? 1 << 15 : ~size_t(0);

template <class T> std::int64_t sum(const void* items, size_t n) {
    const T* x = static_cast<const T*>(items);
    std::int64_t total = 0;
    while (n != 0) {
        const size_t run = n < safe_run<T> ? n : safe_run<T>;
        std::conditional_t<sizeof(T) == 4, std::int64_t, std::int32_t> part = 0;
        for (size_t i = 0; i < run; ++i) part += x[i];
        total += part;
        x += run;
        n -= run;
    }
    return total;
}

// Ones among n bits from a bit position on.
std::int64_t count_ones(const byte* bits, size_t start, size_t n) {
    std::int64_t ones = 0;
    size_t i = start, end = start + n;
    const auto single = [&](size_t to) {
        for (; i < to; ++i) ones += bits[i / 8] >> (7 - i % 8) & 1;
    };
    single(start % 8 == 0 ? start : (start / 8 + 1) * 8 < end ? (start / 8 + 1) * 8 : end);
    for (; i + 64 <= end; i += 64) {
        std::uint64_t w;
        __builtin_memcpy(&w, bits + i / 8, 8);
        ones += __builtin_popcountll(w);
    }
    single(end);
    return ones;
}

struct larger {
    template <class T> static T apply(T a, T b) { return a > b ? a : b; }
};
struct smaller {
    template <class T> static T apply(T a, T b) { return a < b ? a : b; }
};

template <class Op, class T> void extreme(void* out, const void* items, size_t n) {
    constexpr size_t lanes = 64 / sizeof(T); // independent chains, so that no step waits for the one before
    const T* x = static_cast<const T*>(items);
    T best = x[0];
    size_t i = 0;
    if (n >= 2 * lanes) {
        T lane[lanes];
        for (size_t k = 0; k < lanes; ++k) lane[k] = x[k];
        for (i = lanes; i + lanes <= n; i += lanes)
            for (size_t k = 0; k < lanes; ++k) lane[k] = Op::apply(x[i + k], lane[k]);
        for (size_t k = 0; k < lanes; ++k) best = Op::apply(lane[k], best);
    }
    for (; i < n; ++i) best = Op::apply(x[i], best);
    *static_cast<T*>(out) = best;
}

struct plus {
    template <class A> static A apply(A a, A b) { return a + b; }
};
struct minus {
    template <class A> static A apply(A a, A b) { return a - b; }
};
struct times {
    template <class A> static A apply(A a, A b) { return a * b; }
};

// x[0] f (x[1] f ( ... x[n-1]))
template <class Op, class T> double fold(const void* items, size_t n) {
    const T* x = static_cast<const T*>(items);
    double r = double(x[n - 1]);
    for (size_t i = n - 1; i-- != 0;) r = Op::apply(double(x[i]), r);
    return r;
}

// One row more: accumulated[i] = row[i] f accumulated[i].
template <class Op, class A, class T> void add_row(void* accumulated, const void* row, size_t n) {
    A* a = static_cast<A*>(accumulated);
    const T* x = static_cast<const T*>(row);
    for (size_t i = 0; i < n; ++i) a[i] = Op::apply(A(x[i]), a[i]);
}

using i8 = std::int8_t;
using i16 = std::int16_t;
using i32 = std::int32_t;

#define FOLD_ROW(op)                                                                                                   \
    { fold<op, i8>, fold<op, i16>, fold<op, i32>, fold<op, double> }
#define EXTREME_ROW(op)                                                                                                \
    { extreme<op, i8>, extreme<op, i16>, extreme<op, i32>, extreme<op, double> }
#define FLOAT_ROWS(op)                                                                                                 \
    { add_row<op, double, i8>, add_row<op, double, i16>, add_row<op, double, i32>, add_row<op, double, double> }
#define SAME_ROWS(op)                                                                                                  \
    { add_row<op, i8, i8>, add_row<op, i16, i16>, add_row<op, i32, i32>, add_row<op, double, double> }

} // namespace

extern const reduce_rows reduce;
const reduce_rows reduce = {
    {sum<i8>, sum<i16>, sum<i32>},
    count_ones,
    {FOLD_ROW(plus), FOLD_ROW(minus), FOLD_ROW(times)},
    {EXTREME_ROW(larger), EXTREME_ROW(smaller)},
    {FLOAT_ROWS(plus), FLOAT_ROWS(minus), FLOAT_ROWS(times), SAME_ROWS(larger), SAME_ROWS(smaller)},
};

} // namespace zalvor::kernels::KERNEL_SET
