// The exponential of many floats, with the very digits of the library's exp.
//
// That function misses the true value by at most 0.511 units of the last place, so wherever the true value isn't close
// to the middle between two floats, it gives the nearest one. Here each value is computed some 9 bits beyond the last
// place; the few that come close to the middle are left to the library.
#include "kernels/kern_loops.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

constexpr unsigned table_bits = 10, steps = 1 << table_bits, fraction_bits = 52;
constexpr double steps_per_unit = 0x1.71547652b82fep0 * steps;                                  // ÷⍟2
constexpr double step_high = 0x1.62e42fefp-1 / steps, step_low = 0x1.473de6af278edp-34 / steps; // ⍟2
constexpr double round_to_whole = 0x1.8p52; // added to a number, leaves its whole part in the low bits
constexpr double safe_size = 600;           // nothing in between leaves the range of full precision
constexpr double middle_test = 1.031;       // what is lost in rounding, so much larger, must still be lost

template <class To, class From> To same_bits(From x) { return __builtin_bit_cast(To, x); }

// 2*i÷steps is value×1+rest. The bits of i are taken out of the value beforehand, as they come in with the exponent.
struct power_table {
    struct alignas(16) {
        std::uint64_t value;
        double rest;
    } entry[steps];

    power_table() {
        for (unsigned i = 0; i < steps; ++i) {
            const long double exact = __builtin_exp2l(static_cast<long double>(i) / steps);
            const double value = double(exact);
            entry[i] = {same_bits<std::uint64_t>(value) - (std::uint64_t(i) << (fraction_bits - table_bits)),
                        double((exact - value) / value)};
        }
    }
};

// As many items as a register holds.
constexpr size_t lanes = vector_bytes / sizeof(double);
using doubles = vector_of<double>;
using words = vector_of<std::uint64_t>;

void look_up(const power_table& table, words k, words& value, doubles& rest) {
    const auto pair = [&](size_t lane) { return _mm_load_pd(reinterpret_cast<const double*>(table.entry + k[lane])); };
#ifdef __AVX2__
    const __m256d even = _mm256_set_m128d(pair(2), pair(0)), odd = _mm256_set_m128d(pair(3), pair(1));
    value = words(_mm256_unpacklo_pd(even, odd));
    rest = _mm256_unpackhi_pd(even, odd);
#else
    value = words(_mm_unpacklo_pd(pair(0), pair(1)));
    rest = _mm_unpackhi_pd(pair(0), pair(1));
#endif
}

// Answers a bit for each lane whose result is in doubt.
unsigned some_exponentials(const power_table& table, double* out, doubles x) {
    const doubles shifted = x * steps_per_unit + round_to_whole, k = shifted - round_to_whole;
    const doubles r = x - k * step_high - k * step_low, r2 = r * r;
    words value;
    doubles rest;
    look_up(table, words(shifted) & (steps - 1), value, rest);
    const doubles scale = doubles(value + (words(shifted) << (fraction_bits - table_bits)));
    const doubles more = scale * (r + (rest + r2 * (0.5 + r * (1.0 / 6) + r2 * (1.0 / 24))));
    const doubles result = scale + more, lost = scale - result + more;
    store_vector(out, result);
    const doubles size = doubles(words(x) & (~std::uint64_t(0) >> 1));
    return sign_bits(doubles((result + lost * middle_test != result) | (size > safe_size)));
}

bool exponential(double* out, const double* items, size_t n) {
    constexpr size_t group = 64;
    bool finite = true;
    const auto by_library = [&finite](double x) {
        const double r = __builtin_exp(x);
        finite &= r <= __DBL_MAX__;
        return r;
    };
    size_t start = 0;
    for (; start + group <= n; start += group) {
        static const power_table table;
        double kept[group]; // the result may take the items' place
        std::uint64_t doubts = 0;
        for (size_t i = 0; i < group; i += lanes) {
            const doubles x = load_vector(items + start + i);
            store_vector(kept + i, x);
            doubts |= std::uint64_t(some_exponentials(table, out + start + i, x)) << i;
        }
        for (; doubts != 0; doubts &= doubts - 1) {
            const size_t i = __builtin_ctzll(doubts);
            out[start + i] = by_library(kept[i]);
        }
    }
    for (; start < n; ++start) out[start] = by_library(items[start]);
    return finite;
}

} // namespace

extern const elementary_rows elementary;
constinit const elementary_rows elementary = {exponential};

} // namespace zalvor::kernels::KERNEL_SET
