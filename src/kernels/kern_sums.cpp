// Sums of vectors.
#include "kernels/kern_loops.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

using i8 = std::int8_t;
using i16 = std::int16_t;
using i32 = std::int32_t;

// Narrow partial sums vectorise well and cannot overflow within a run of this length.
template <class T> constexpr size_t safe_run = sizeof(T) == 1 ? 256 : 1 << 15;

template <class T> std::int64_t run_sum(const T* x, size_t n) {
    if constexpr (sizeof(T) == 4) { // the sum of the high halves tells how often that of the items wrapped round
        std::uint32_t wrapped = 0;
        i32 high = 0;
#pragma GCC unroll 4
        for (size_t i = 0; i < n; ++i) wrapped += std::uint32_t(x[i]), high += x[i] >> 16;
        return std::int64_t(high) * 0x10000 + std::uint32_t(wrapped - (std::uint32_t(high) << 16));
    } else {
        std::conditional_t<sizeof(T) == 1, i16, i32> part = 0;
        for (size_t i = 0; i < n; ++i) part += x[i];
        return part;
    }
}

template <class T> std::int64_t sum(const void* items, size_t n) {
    const T* const x = static_cast<const T*>(items);
    std::int64_t total = 0;
    size_t start = 0;
    for (; start + safe_run<T> <= n; start += safe_run<T>) total += run_sum(x + start, safe_run<T>);
    return total + run_sum(x + start, n - start);
}

// Floats are added one after the other, and the digits depend on each rounding. But while a sum lies between the same
// powers of 2, its last bit is worth the same: items that are rounded to that beforehand can be added in any order, and
// nothing more is lost. So only an item that lies in the middle between two such roundings and a sum that may leave its
// bounds need a step of their own. Several sums take the items by turns.
template <size_t Sums> class sums_in_order {
  public:
    explicit sums_in_order(double* sums) : sums(sums) { __builtin_memcpy(sum, sums, sizeof sum); }
    ~sums_in_order() { __builtin_memcpy(sums, sum, sizeof sum); }

    void add(const double* x, size_t n) {
        constexpr size_t least = 128, most = 2048;
        constexpr bool pays = lanes > 2;
        size_t together = least, alone = most; // how many are tried, and how many follow one by one if that fails
        while (pays && n >= alone + least) {
            add_one_by_one(x, alone);
            x += alone, n -= alone;
            alone = alone < 2 * most ? 2 * alone : 4 * most;
            for (; n >= together && add_together(x, together); alone = least) {
                x += together, n -= together;
                together = together < most ? 2 * together : most;
            }
            together = least;
        }
        add_one_by_one(x, n);
    }

  private:
    static constexpr size_t lanes = vector_bytes / sizeof(double);
    using doubles = vector_of<double>;
    using words = vector_of<uint64_t>;

    double* const sums;
    double sum[Sums];

    void add_one_by_one(const double* x, size_t n) {
        for (size_t i = 0; i < n; i += Sums)
            for (size_t k = 0; k < Sums; ++k) sum[k] += x[i + k];
    }
    static doubles by_turns(const double* one_for_each) {
        doubles v;
        for (size_t lane = 0; lane < lanes; ++lane) v[lane] = one_for_each[lane % Sums];
        return v;
    }

    // False: something is in doubt, and the sums are as they were.
    bool add_together(const double* x, size_t n) {
        constexpr uint64_t exponent = uint64_t(0x7FF) << 52, sign = uint64_t(1) << 63;
        constexpr size_t chains = 2; // so that no step waits for the one before
        double bound[Sums];          // the power of 2 up to the sum
        for (size_t k = 0; k < Sums; ++k)
            bound[k] = __builtin_bit_cast(double, __builtin_bit_cast(uint64_t, sum[k]) & exponent);
        const doubles bounds = by_turns(bound), rounding = 1.5 * bounds, middle = 0x1p-53 * bounds;
        doubles total[chains]{}, size[chains]{};
        words doubts{};
        for (size_t i = 0; i < n; i += chains * lanes)
            for (size_t k = 0; k < chains; ++k) {
                const doubles item = load_vector(x + i + k * lanes), rounded = item + rounding - rounding;
                doubts |= words(doubles(words(item - rounded) & ~sign) == middle);
                total[k] += rounded;
                size[k] += doubles(words(rounded) & ~sign);
            }
        if (sign_bits(doubles(doubts)) != 0) return false;
        const doubles all_totals = total[0] + total[1], all_sizes = size[0] + size[1];
        double more[Sums]{}, farthest[Sums]{};
        for (size_t lane = 0; lane < lanes; ++lane) {
            more[lane % Sums] += all_totals[lane];
            farthest[lane % Sums] += all_sizes[lane];
        }
        for (size_t k = 0; k < Sums; ++k) {
            const double from = __builtin_fabs(sum[k]), far = farthest[k];
            if (!(far < 0.5 * bound[k] && from - far >= bound[k] && from + far < 2 * bound[k])) return false;
        }
        for (size_t k = 0; k < Sums; ++k) sum[k] += more[k];
        return true;
    }
};
template <size_t Sums> void add_in_order(double* sums, const double* items, size_t n) {
    sums_in_order<Sums>(sums).add(items, n);
}

} // namespace

extern const sum_rows sums;
constinit const sum_rows sums = {{sum<i8>, sum<i16>, sum<i32>}, {add_in_order<1>, add_in_order<2>}};

} // namespace zalvor::kernels::KERNEL_SET
