// Running sums, products and extremes. Where the order of the steps changes no digit, a register of items is
// accumulated at once, in as many steps as the number of its lanes has bits.
#include "kernels/kern_loops.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

using i32 = std::int32_t;

// Each step adds the lanes to themselves, moved up by 1, 2, 4…: 1 2 3 4 becomes 1 3 5 7, and that 1 3 6 10.
// Shuffles are cheap within 16 bytes. Sums take zeros where there is no lane to take; extremes may see a lane twice.
template <class Op, class T> struct lanes_of {
    static constexpr size_t all = vector_bytes / sizeof(T), half = 16 / sizeof(T);

    template <size_t Distance> struct earlier {
        static constexpr size_t of(size_t lane) {
            if (lane % half >= Distance) return lane - Distance;
            return is_extreme<Op> ? lane : all + lane + half - Distance;
        }
    };
    struct end_of_half {
        static constexpr size_t of(size_t lane) { return lane / half * half + half - 1; }
    };
    struct first_half_to_second {
        static constexpr size_t of(size_t lane) { return lane < half ? all + lane : lane - half; }
    };
    struct second_half {
        static constexpr size_t of(size_t lane) { return all - half + lane % half; }
    };

    template <size_t Distance = 1> static vector_of<T> within_halves(vector_of<T> v) {
        if constexpr (Distance == half)
            return v;
        else
            return within_halves<2 * Distance>(Op::apply(shuffled<earlier<Distance>>(v), v));
    }

    // Every lane of so_far holds what came before, and afterwards what has come to the end of v.
    static vector_of<T> accumulated(vector_of<T> v, vector_of<T>& so_far) {
        v = within_halves(v);
        if constexpr (all != half) {
            const auto ends = shuffled<end_of_half>(v);
            v = Op::apply(shuffled<first_half_to_second>(ends, is_extreme<Op> ? v : vector_of<T>{}), v);
        }
        const auto r = Op::apply(so_far, v);
        so_far = Op::apply(so_far, shuffled<second_half>(shuffled<end_of_half>(v)));
        return r;
    }
};

// Sums of integers wrap round, and the signs tell when they did.
using wrapping = std::uint32_t;
template <class V> V overflow_signs(V before, V item, V sum) { return (before ^ sum) & (item ^ sum); }

template <class T> vector_of<wrapping> load_widened(const T* x) {
    if constexpr (sizeof(T) == 4) return vector_of<wrapping>(load_vector(x));
    __m128i narrow{};
    __builtin_memcpy(&narrow, x, sizeof(T) < 4 ? vector_bytes / 4 * sizeof(T) : 0);
#ifdef __AVX2__
    return vector_of<wrapping>(sizeof(T) == 1 ? _mm256_cvtepi8_epi32(narrow) : _mm256_cvtepi16_epi32(narrow));
#else
    return vector_of<wrapping>(sizeof(T) == 1 ? _mm_cvtepi8_epi32(narrow) : _mm_cvtepi16_epi32(narrow));
#endif
}

// These answer how many items they did; the rest is left to the plain loop.
template <class T> size_t sums_by_vectors(i32* out, const T* x, size_t n, bool goes_on, wrapping& overflows) {
    using lanes = lanes_of<add, wrapping>;
    const bool safe = !goes_on && sizeof(T) < 4 && n <= size_t(1) << (32 - 8 * sizeof(T));
    vector_of<wrapping> so_far{}, signs{};
    if (goes_on) so_far += wrapping(out[-1]);
    size_t i = 0;
    for (; i + lanes::all <= n; i += lanes::all) {
        const auto items = load_widened(x + i), sums = lanes::accumulated(items, so_far);
        if (!safe) signs |= overflow_signs(sums - items, items, sums);
        store_vector(out + i, sums);
    }
    for (size_t k = 0; k < lanes::all; ++k) overflows |= signs[k];
    return i;
}
template <class Op, class T> size_t extremes_by_vectors(T* out, const T* x, size_t n, bool goes_on) {
    using lanes = lanes_of<Op, T>;
    const T first = goes_on ? out[-1] : x[0];
    vector_of<T> so_far = first - vector_of<T>{}; // `first` in every lane
    size_t i = 0;
    for (; i + lanes::all <= n; i += lanes::all) store_vector(out + i, lanes::accumulated(load_vector(x + i), so_far));
    return i;
}

// With `goes_on` the row before `out` holds what the items before x have come to. Their number is even: so in x0-x1+x2…
// the items at even places here are those that are added.
template <class Op, class R, class T> struct scanner {
    static constexpr bool alternates = std::is_same_v<Op, subtract>, wraps = !is_extreme<Op> && std::is_integral_v<R>;
    wrapping overflows = 0;

    template <class Step> R step(R so_far, T item) {
        if constexpr (wraps) {
            const wrapping a = wrapping(so_far), b = wrapping(i32(item)), r = Step::apply(a, b);
            overflows |= std::is_same_v<Step, add> ? overflow_signs(a, b, r) : overflow_signs(r, b, a);
            return R(r);
        } else {
            return Step::apply(so_far, R(item));
        }
    }
    // Calls body with the operation that the item at place i comes in by.
    template <class Body> static void at_place(size_t i, Body body) {
        if (alternates && i % 2 == 0)
            body(add());
        else
            body(Op());
    }

    void along_row(R* out, const T* x, size_t n, bool goes_on) {
        constexpr size_t worth_vectors = vector_bytes;
        size_t i = 0;
        if constexpr (is_extreme<Op>) {
            if (n >= worth_vectors) i = extremes_by_vectors<Op>(out, x, n, goes_on);
        } else if constexpr (wraps && !alternates) {
            if (n >= worth_vectors) i = sums_by_vectors(out, x, n, goes_on, overflows);
        }
        if (i == 0 && !goes_on) out[i++] = R(x[0]);
        for (R so_far = *(out + i - 1); i < n; ++i)
            at_place(i, [&]<class Step>(Step) { out[i] = so_far = step<Step>(so_far, x[i]); });
    }
    void down_columns(R* out, const T* x, size_t rows, size_t n, bool goes_on) {
        if (!goes_on)
            for (size_t k = 0; k < n; ++k) out[k] = R(x[k]);
        for (size_t i = goes_on ? 0 : 1; i < rows; ++i)
            at_place(i, [&]<class Step>(Step) {
                R* const row = out + i * n;
                const R* const above = row - n;
                const T* const items = x + i * n;
#pragma GCC ivdep
                for (size_t k = 0; k < n; ++k) row[k] = step<Step>(above[k], items[k]);
            });
    }
};

template <class Op, class R, class T>
bool scan(void* result, const void* items, size_t blocks, size_t rows, size_t n, bool goes_on) {
    scanner<Op, R, T> s;
    R* out = static_cast<R*>(result);
    const T* x = static_cast<const T*>(items);
    for (; blocks != 0; --blocks, out += rows * n, x += rows * n)
        if (n == 1)
            s.along_row(out, x, rows, goes_on);
        else
            s.down_columns(out, x, rows, n, goes_on);
    return i32(s.overflows) >= 0;
}

#define INTEGERS(op, result) scan<op, result, item<2>>, scan<op, result, item<3>>, scan<op, result, item<4>>
#define EXTREMES(op)                                                                                                   \
    {scan<op, item<2>, item<2>>, scan<op, item<3>, item<3>>, scan<op, i32, i32>, scan<op, double, double>}

} // namespace

extern const scan_rows scans;
constinit const scan_rows scans = {
    .scan = {{INTEGERS(add, i32), scan<add, double, double>},
             {INTEGERS(subtract, i32), scan<subtract, double, double>},
             {INTEGERS(multiply, double), scan<multiply, double, double>},
             EXTREMES(keep_larger),
             EXTREMES(keep_smaller)},
    .float_sums = {{INTEGERS(add, double)}, {INTEGERS(subtract, double)}},
};

} // namespace zalvor::kernels::KERNEL_SET
