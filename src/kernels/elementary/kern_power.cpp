// Powers. Whole exponents that a few products reach have a way of their own, and so has ½: it is quicker, and exact
// where it can be. An exponent goes the same way alone as among others.
//
// A kernel marks in `doubts`, by the sign bit, those items that the library has to work out after all.
#include "kernels/elementary/kern_elementary.h"

namespace zalvor::kernels::KERNEL_SET {
namespace {

constexpr int longest_chain = 16;

// x*n for n from 0 to the longest chain. The order of the products never changes, since the last digits depend on it.
[[gnu::always_inline]] inline doubles product_chain(doubles x, words n) {
    const doubles x2 = x * x, x3 = x2 * x, x4 = x2 * x2, x5 = x2 * x3;
    const doubles halves[] = {x, x2, x3, x4, x5, x2 * x4, x3 * (x3 * x), x4 * x4};
    doubles half = all(1);
    for (unsigned i = 0; i < longest_chain / 2; ++i) half = n >> 1 == i + 1 ? halves[i] : half;
    const doubles power = half * ((n & 1) != 0 ? half * x : half);
    return n == 15 ? x5 * x5 * x5 : power;
}
inline words out_of_range(doubles x) { return words(!(size_of(x) <= largest)); }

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

inline auto has_sign(words v) { return vector_of<std::int64_t>(v) < 0; }

// ⍟ of the number's size, to some 68 bits; infinite where the library is needed.
struct long_logarithm {
    doubles high, low;
};
inline long_logarithm long_logarithm_of(doubles x) {
    constexpr double ln2_high = 0x1.62e42fefa3800p-1, ln2_low = 0x1.ef35793c76730p-45;
    // ⍟1+f is f less half its square, and f*3 times the series that begins with these.
    constexpr double l3 = 0x1.5555555555555p-2, l4 = -0x1.0000000000091p-2, l5 = 0x1.99999999a81bbp-3,
                     l6 = -0x1.5555553cd5282p-3, l7 = 0x1.2492442b2063dp-3, l8 = -0x1.0008484d69082p-3,
                     l9 = 0x1.c81d5ed47cde3p-4;
    words doubts{};
    const split_number n = split(size_of(x), doubts);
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
    const doubles total = high + low;
    return {has_sign(doubts) ? all(__builtin_inf()) : total, high - total + low};
}

// e*y×⍟x
inline doubles raised(words& doubts, long_logarithm log, doubles y) {
    static const power_table<7> table;
    constexpr double steps_per_unit = 0x1.71547652b82fep0 * table.steps, safe_steps = 600 * steps_per_unit;
    constexpr double step_high = 0x1.62e42fefp-1 / table.steps, step_low = 0x1.473de6af278edp-34 / table.steps;
    const doubles power = y * log.high, beside = lost_of_product(y, log.high, power) + y * log.low;
    const doubles moved = power * steps_per_unit + round_to_whole, k = moved - round_to_whole;
    doubts |= words(safe_steps - size_of(k));
    const doubles r = power - k * step_high - k * step_low + beside, r2 = r * r;
    const doubles growth = r + r2 * ((0.5 + r * (1.0 / 6)) + r2 * (1.0 / 24 + r * (1.0 / 120)));
    doubles value, value_rest;
    table.look_up(words(moved), value, value_rest);
    return value + value * (value_rest + growth);
}

inline bool any(words truth) { return sign_bits(doubles(truth)) != 0; }
inline doubles whole_part(doubles x) { return x + round_to_whole - round_to_whole; } // of numbers up to 2*51

inline words is_chain(doubles y) { return words(whole_part(y) == y) & words(size_of(y) <= longest_chain); }

// Where an exponent is a multiple of ½.
[[gnu::noinline]] doubles power_by_halves(words& doubts, doubles x, long_logarithm log, doubles y) {
    const doubles size = size_of(y);
    const words places = words(size + round_to_whole), root = words(y == 0.5), known = root | is_chain(y);
    doubles power = product_chain(x, places & (2 * longest_chain - 1));
    doubts = known & out_of_range(power);
    if (any(words(y))) {
        power = y < 0 ? 1 / power : power;
        doubts |= known & out_of_range(power);
    }
    if (any(root)) {
        power = y == 0.5 ? square_root(x) : power;
        doubts |= root & words(!(x >= 0));
    }
    if (!any(~known)) return power;
    words others{};
    const words whole = words(whole_part(y) == y) & words(size < 0x1p51);
    const doubles general = raised(others, log, y);
    doubts |= (others | (words(x) & ~whole)) & ~known;
    // Odd powers of negative numbers are negative.
    return known != 0 ? power : doubles(words(general) ^ (words(x) & places << 63));
}

// Powers of negative numbers are left to the library, but for those by whole exponents.
inline doubles any_power(words& doubts, doubles x, doubles log_high, doubles log_low, doubles y) {
    if (any(words(whole_part(y + y) == y + y))) [[unlikely]]
        return power_by_halves(doubts, x, {log_high, log_low}, y);
    doubts = words(x);
    return raised(doubts, {log_high, log_low}, y);
}

// The exact powers of 2 are written as exponents.
inline doubles power_of_2(words& doubts, doubles x, doubles log_high, doubles log_low, doubles y) {
    const words others = words(whole_part(y) != y) | words(!(size_of(y) < exponent_bias));
    return any(others) ? any_power(doubts, x, log_high, log_low, y) : power_of_two(words(y + round_to_whole));
}

double power_by_library(double x, double y) { return y == 0.5 ? __builtin_sqrt(x) : __builtin_pow(x, y); }

// First some logarithms, then their powers: the processor begins with an item before it has done the one before, and
// the shorter the steps are, the more items it has in hand.
template <class Exponent, class Kernel, class Library>
void by_logarithms(double* out, array_of<double> bases, Exponent exponents, size_t n, Kernel kernel, Library library) {
    constexpr size_t part = 256;
    double high[part], low[part];
    for (size_t start = 0; start < n; start += part) {
        const size_t count = chunk_at(start, n, part);
        const array_of<double> x = bases.at(start, count);
        const auto y = exponents.at(start, count);
        for (size_t i = 0; i < count; i += lanes) {
            const bool is_last = i + lanes > count;
            // Powers that are chains of products need no logarithm.
            if (!any(~is_chain(is_last ? load_rest(y, i, count - i) : load_lanes(y, i)))) continue;
            const long_logarithm log = long_logarithm_of(is_last ? load_rest(x, i, count - i) : load_lanes(x, i));
            store_vector(high + i, log.high);
            store_vector(low + i, log.low);
        }
        each_register(out + start, count, kernel, library, x, array_of<double>{high}, array_of<double>{low}, y);
    }
}

// All bases with one exponent whose way is short: loops without a choice in them.
using power_loop = bool (*)(double* out, const double* bases, const double* exponent, size_t n);
template <int N> bool chain(double* out, const double* bases, const double* exponent, size_t n) {
    const auto kernel = [](words& doubts, doubles x, doubles) {
        const doubles product = product_chain(x, words{} + unsigned(N < 0 ? -N : N));
        const doubles power = N < 0 ? 1 / product : product;
        doubts = out_of_range(product) | out_of_range(power);
        return power;
    };
    return each_pair(out, bases, exponent, n, repeats::right, kernel, power_by_library);
}
template <int... I> power_loop chain_for(int exponent, std::integer_sequence<int, I...>) {
    constexpr power_loop loops[] = {chain<I - longest_chain>...};
    return loops[exponent + longest_chain];
}
bool roots(double* out, const double* bases, const double* exponent, size_t n) {
    const auto kernel = [](words& doubts, doubles x, doubles) {
        doubts = words(!(x >= 0));
        return square_root(x);
    };
    return each_pair(out, bases, exponent, n, repeats::right, kernel, power_by_library);
}

bool power(double* out, const double* bases, const double* exponents, size_t n, repeats single) {
    const double base = *bases, exponent = *exponents;
    const array_of<double> all_bases{bases}, all_exponents{exponents};
    bool finite = true;
    const auto library = [&finite](double x, double, double, double y) {
        const double r = power_by_library(x, y);
        finite &= __builtin_fabs(r) <= largest;
        return r;
    };
    if (single == repeats::none) {
        by_logarithms(out, all_bases, all_exponents, n, any_power, library);
    } else if (single == repeats::left) {
        const long_logarithm log = long_logarithm_of(all(base));
        const repeated<double> x{base}, high{log.high[0]}, low{log.low[0]};
        if (base == 2)
            each_register(out, n, power_of_2, library, x, high, low, all_exponents);
        else
            each_register(out, n, any_power, library, x, high, low, all_exponents);
    } else if (exponent == 0.5) {
        return roots(out, bases, exponents, n);
    } else if (__builtin_fabs(exponent) <= longest_chain && exponent == int(exponent)) {
        constexpr std::make_integer_sequence<int, 2 * longest_chain + 1> all_chains;
        return chain_for(int(exponent), all_chains)(out, bases, exponents, n);
    } else {
        const bool whole = __builtin_fabs(exponent) < 0x1p51 && exponent == std::int64_t(exponent);
        const std::uint64_t sign = whole ? std::uint64_t(std::int64_t(exponent)) << 63 : 0; // of what is negative
        const auto kernel = [=](words& doubts, doubles x, doubles log_high, doubles log_low, doubles y) {
            if (!whole) doubts = words(x);
            return doubles(words(raised(doubts, {log_high, log_low}, y)) ^ (words(x) & sign));
        };
        by_logarithms(out, all_bases, repeated<double>{exponent}, n, kernel, library);
    }
    return finite;
}

} // namespace

extern const power_rows powers;
constinit const power_rows powers = {power};

} // namespace zalvor::kernels::KERNEL_SET
