// Logarithms and powers of positive numbers.
#include "kernels/kern_elementary.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

constexpr std::uint64_t root_half = 0x3fe6a09e00000000; // about √½
constexpr double least_normal = __DBL_MIN__, largest = __DBL_MAX__;

// x as 2*exponent times a number from √½ to √2.
struct split_number {
    doubles exponent, scaled;
    words place; // of the scaled number between its bounds, in the bits of the fraction
};
inline split_number split(doubles x, words& doubts) {
    constexpr std::uint64_t exponent_bits = std::uint64_t(0xFFF) << fraction_bits, one = std::uint64_t(1);
    constexpr std::uint64_t bias = one << 10, float_2_52 = 0x4330000000000000; // a float whose last bit is worth 1
    doubts |= ~(words(x >= least_normal) & words(x <= largest));
    const words moved = words(x) - root_half + (bias << fraction_bits);
    const doubles exponent = doubles(moved >> fraction_bits | float_2_52) - (0x1p52 + bias);
    return {exponent, doubles(words(x) - (moved & exponent_bits) + (bias << fraction_bits)), moved};
}

// With s = f÷2+f, ⍟1+f is f-(f*2)÷2 and s times the half square and a series in s*2.
inline doubles natural(words& doubts, doubles x) {
    constexpr double ln2_high = 0x1.62e42feep-1, ln2_low = 0x1.a39ef35793c76p-33; // products of the first are exact
    constexpr double l2 = 0x1.5555555555558p-1, l4 = 0x1.999999999531cp-2, l6 = 0x1.2492492defb07p-2,
                     l8 = 0x1.c71c62e541c4ep-3, l10 = 0x1.7462b50a97c71p-3, l12 = 0x1.39fe4eb5b695bp-3,
                     l14 = 0x1.2b5949cfe9c52p-3;
    const split_number n = split(x, doubts);
    const doubles f = n.scaled - 1, s = f / (2 + f), half_square = 0.5 * f * f;
    const doubles s2 = s * s, s4 = s2 * s2;
    const doubles series = s2 * (l2 + s4 * (l6 + s4 * (l10 + s4 * l14))) + s4 * (l4 + s4 * (l8 + s4 * l12));
    const doubles whole = n.exponent * ln2_high, part = f - half_square, high = whole + part;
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

// The numbers from √½ to √2 lie in pieces, and j÷128 is near to the reciprocal of a piece's middle. Its logarithm has a
// high part, whose sum with multiples of that of ⍟2 is exact, and a low one, whose last bits are j.
constexpr unsigned piece_bits = 7, pieces = 1 << piece_bits, high_bits = 42, j_mask = 0xFF;
struct piece_table {
    float_pair high_and_low[pieces]{};

    using fixed = __int128;
    static constexpr unsigned point = 100;

    static constexpr fixed step_above(int j) { // ⍟(j+1)÷j
        fixed sum = 0, term = (fixed(2) << point) / (2 * j + 1);
        for (int i = 1; term != 0; i += 2, term /= (2 * j + 1) * (2 * j + 1)) sum += term / i;
        return sum;
    }
    static constexpr double start_of(unsigned piece) {
        return same_bits<double>(root_half + (std::uint64_t(piece) << (fraction_bits - piece_bits)));
    }
    constexpr piece_table() {
        for (unsigned i = 0; i < pieces; ++i) {
            // Numbers close to 1 keep all digits of their small logarithms.
            const double start = start_of(i), end = start_of(i + 1);
            const bool at_one = start < 1.001 && end > 0.999;
            const int j = at_one ? pieces : int(2 * pieces / (start + end) + 0.5);
            fixed minus_log = 0;
            for (int k = pieces; k > j; --k) minus_log += step_above(k - 1);
            for (int k = pieces; k < j; ++k) minus_log -= step_above(k);
            constexpr unsigned beyond = point - high_bits;
            const auto high = std::int64_t((minus_log + (fixed(1) << (beyond - 1))) >> beyond);
            const double low = double(minus_log - (fixed(high) << beyond)) / 0x1p100;
            high_and_low[i] = {
                double(high) / double(std::int64_t(1) << high_bits),
                same_bits<double>((same_bits<std::uint64_t>(low) & ~std::uint64_t(j_mask)) | unsigned(j))};
        }
    }
};
constexpr piece_table piece_logarithms;

// x*y is e*y×⍟x, which takes a logarithm of some 68 bits. Squares and roots are as those who need no power compute
// them.
[[gnu::always_inline]] inline doubles raised(words& doubts, doubles x, doubles y) {
    constexpr double ln2_high = 0x1.62e42fefa3800p-1, ln2_low = 0x1.ef35793c76730p-45;
    constexpr double l3 = 0x1.5555555555555p-2, l4 = -0x1.0000000000091p-2, l5 = 0x1.99999999a81bbp-3,
                     l6 = -0x1.5555553cd5282p-3, l7 = 0x1.2492442b2063dp-3, l8 = -0x1.0008484d69082p-3,
                     l9 = 0x1.c81d5ed47cde3p-4;
    const split_number n = split(x, doubts);
    doubles piece_high, piece_low;
    look_up(piece_logarithms.high_and_low, n.place >> (fraction_bits - piece_bits), piece_high, piece_low);
    constexpr double last_bit_is_a_128th = 0x1p45;
    const doubles reciprocal =
        doubles((words(piece_low) & j_mask) | same_bits<std::uint64_t>(last_bit_is_a_128th)) - last_bit_is_a_128th;

    // f is exact, since the reciprocal has few bits.
    const doubles f = exact_product_less_one(n.scaled, reciprocal);
    const doubles square = f * f, half = 0.5 * square, half_lost = 0.5 * lost_of_product(f, f, square);
    const doubles series = (l3 + f * l4) + square * ((l5 + f * l6) + square * ((l7 + f * l8) + square * l9));
    const doubles known = n.exponent * ln2_high + piece_high, sum = known + f, high = sum - half;
    const doubles low = (known - sum + f) + (sum - high - half) +
                        ((n.exponent * ln2_low + piece_low - half_lost) + f * square * series);

    static const power_table<7> table;
    constexpr double steps_per_unit = 0x1.71547652b82fep0 * table.steps, safe_steps = 600 * steps_per_unit;
    constexpr double step_high = 0x1.62e42fefp-1 / table.steps, step_low = 0x1.473de6af278edp-34 / table.steps;
    const doubles total = high + low, rest = high - total + low;
    const doubles power = y * total, beside = lost_of_product(y, total, power) + y * rest;
    const doubles moved = power * steps_per_unit + round_to_whole, k = moved - round_to_whole;
    doubts |= words(!(size_of(k) < safe_steps)) | words(y == 0.5);
    const doubles r = power - k * step_high - k * step_low + beside, r2 = r * r;
    const doubles growth = r + r2 * ((0.5 + r * (1.0 / 6)) + r2 * (1.0 / 24 + r * (1.0 / 120)));
    doubles value, value_rest;
    table.look_up(words(moved), value, value_rest);
    const doubles result = value + value * (value_rest + growth);
    return y == 2 ? x * x : result;
}

// Calls kernel and library for pairs of items. False when a result of the library is not finite; the kernel leaves all
// such to it.
template <class Kernel, class Library>
[[gnu::always_inline]] inline bool each_pair(double* out, const double* left, const double* right, size_t n,
                                             repeats single, Kernel kernel, Library library) {
    bool finite = true;
    const auto watched = [&finite, library](double a, double b) {
        const double r = library(a, b);
        finite &= __builtin_fabs(r) <= largest;
        return r;
    };
    const array_of<double> lefts{left}, rights{right};
    if (single == repeats::left)
        each_register(out, n, kernel, watched, repeated<double>{*left}, rights);
    else if (single == repeats::right)
        each_register(out, n, kernel, watched, lefts, repeated<double>{*right});
    else
        each_register(out, n, kernel, watched, lefts, rights);
    return finite;
}

bool power(double* out, const double* bases, const double* exponents, size_t n, repeats single) {
    return each_pair(out, bases, exponents, n, single, raised, [](double x, double y) {
        if (y == 0.5) return __builtin_sqrt(x);
        return y == 2 ? x * x : __builtin_pow(x, y);
    });
}

bool logarithm_to_base(double* out, const double* bases, const double* items, size_t n, repeats single) {
    if (single == repeats::left) { // whose own logarithm is needed once
        const double base = *bases, divisor = natural_of(base);
        if (!(base > 0) || base == 1) return false;
        const auto kernel = [](words& doubts, doubles by, doubles x) { return natural(doubts, x) / by + 0; }; // no ¯0
        return each_pair(out, &divisor, items, n, single, kernel,
                         [](double by, double x) { return __builtin_log(x) / by; });
    }
    const auto kernel = [](words& doubts, doubles base, doubles x) {
        doubts |= words(base == 1);
        return natural(doubts, x) / natural(doubts, base) + 0;
    };
    return each_pair(out, bases, items, n, single, kernel, [](double base, double x) {
        return base == 1 ? __builtin_inf() : natural_of(x) / natural_of(base);
    });
}

} // namespace

extern const logarithm_rows logarithms;
constinit const logarithm_rows logarithms = {logarithm, logarithm_to_base, power};

} // namespace zalvor::kernels::KERNEL_SET
