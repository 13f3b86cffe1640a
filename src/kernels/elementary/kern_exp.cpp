// The exponential of many floats, with the very digits of the library's exp.
//
// That function misses the true value by at most 0.511 units of the last place, so wherever the true value isn't close
// to the middle between two floats, it gives the nearest one. Here each value is computed some 9 bits beyond the last
// place; the few that come close to the middle are left to the library.
#include "kernels/elementary/kern_elementary.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

using powers = power_table<10>;
constexpr unsigned steps = powers::steps;
constexpr double steps_per_unit = 0x1.71547652b82fep0 * steps;                                  // ÷⍟2
constexpr double step_high = 0x1.62e42fefp-1 / steps, step_low = 0x1.473de6af278edp-34 / steps; // ⍟2
constexpr double safe_steps = 600 * steps_per_unit; // nothing in between leaves the range of full precision
constexpr double middle_test = 1.031;               // what is lost in rounding, so much larger, must still be lost

// Items go through in groups and in two passes: short chains of steps let the processor overlap many of them.
struct group {
    static constexpr size_t size = 64;
    double items[size]; // the result may take their place
    std::uint64_t shifted[size];
    double series[size]; // of the exponential of what is left beside a whole number of steps, less 1

    bool reduce(const double* x) {
        doubles largest{};
        for (size_t i = 0; i < size; i += lanes) {
            const doubles v = load_vector(x + i), moved = v * steps_per_unit + round_to_whole,
                          k = moved - round_to_whole;
            const doubles r = v - k * step_high - k * step_low, r2 = r * r;
            store_vector(items + i, v);
            store_vector(shifted + i, moved);
            store_vector(series + i, r + r2 * (0.5 + r * (1.0 / 6) + r2 * (1.0 / 24)));
            largest = keep_larger::apply(k * k, largest);
        }
        return sign_bits(doubles(largest > safe_steps * safe_steps)) == 0;
    }

    // Answers a bit for each item whose result is in doubt.
    std::uint64_t finish(const powers& table, double* out) const {
        std::uint64_t doubts = 0;
#pragma GCC unroll 32
        for (size_t i = 0; i < size; i += lanes) {
            doubles scale, rest;
            table.look_up(words(load_vector(shifted + i)), scale, rest);
            const doubles more = scale * (rest + load_vector(series + i));
            const doubles result = scale + more, lost = scale - result + more;
            store_vector(out + i, result);
            doubts |= std::uint64_t(sign_bits(doubles(result + lost * middle_test != result))) << i;
        }
        return doubts;
    }
};

bool exponential(double* out, const double* items, size_t n) {
    bool finite = true;
    const auto by_library = [&finite](double x) {
        const double r = __builtin_exp(x);
        finite &= r <= __DBL_MAX__;
        return r;
    };
    size_t start = 0;
    for (; start + group::size <= n; start += group::size) {
        static const powers table;
        group g;
        std::uint64_t doubts = g.reduce(items + start) ? g.finish(table, out + start) : ~std::uint64_t(0);
        for (; doubts != 0; doubts &= doubts - 1) {
            const size_t i = __builtin_ctzll(doubts);
            out[start + i] = by_library(g.items[i]);
        }
    }
    for (; start < n; ++start) out[start] = by_library(items[start]);
    return finite;
}

} // namespace

extern const elementary_rows elementary;
constinit const elementary_rows elementary = {exponential};

} // namespace zalvor::kernels::KERNEL_SET
