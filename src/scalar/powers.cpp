#include "scalar/powers.h"

#include "codes/err.h"
#include "scalar/rules.h"

#include <bit>
#include <cmath>

namespace zalvor {

namespace {

constexpr int longest_chain = 16;

// Powers up to the longest chain. The products stand in a fixed order, since the last digits depend on it.
[[gnu::always_inline]] inline double chain(double x, int n) {
    const auto square = [](double v) { return v * v; };
    const auto odd = [x](double half) { return half * x * half; };
    const auto x3 = [=] { return x * x * x; };
    const auto x4 = [=] { return square(x * x); };
    const auto x5 = [=] { return x3() * (x * x); };
    const auto x6 = [=] { return x * x * x4(); };
    switch (n) {
    case 0: return 1;
    case 1: return x;
    case 2: return x * x;
    case 3: return x3();
    case 4: return x4();
    case 5: return x5();
    case 6: return square(x3());
    case 7: return odd(x3());
    case 8: return square(x4());
    case 9: return odd(x4());
    case 10: return square(x5());
    case 11: return odd(x5());
    case 12: return square(x6());
    case 13: return odd(x6());
    case 14: return square(odd(x3()));
    case 15: return square(x5()) * x5();
    default: return square(square(x4()));
    }
}
decimal_value chain(decimal_value x, int n) {
    if (n < 2) return n == 0 ? dec_one : x;
    if (n == 15) return chain(x, 10) * chain(x, 5);
    if (n % 2 != 0) return chain(x, n - 1) * x;
    const decimal_value half = chain(x, n / 2);
    return half * half;
}

// One exponent for all items: a loop without a choice in it.
using chain_loop = void (*)(double* out, const double* x, word count);
template <int... N> constexpr std::array<chain_loop, sizeof...(N)> loops_of(std::integer_sequence<int, N...>) {
    return {[](double* out, const double* x, word count) {
        for (word i = 0; i < count; ++i) out[i] = chain(x[i], N);
    }...};
}
constexpr auto chain_loops = loops_of(std::make_integer_sequence<int, longest_chain + 1>());

bool is_finite(double x) { return std::isfinite(x); }
bool is_finite(decimal_value x) { return dec_is_finite(x); }
std::int32_t exponent_of(double x) { return std::int32_t(x); }
std::int32_t exponent_of(decimal_value x) { return std::int32_t(dec_to_int64(x)); }

template <class T> T square_and_multiply(T x, std::uint32_t n) {
    T r = chain(x, 0);
    for (; n != 0; n >>= 1) {
        if (n & 1) r = r * x;
        if (n > 1) x = x * x;
    }
    return r;
}

// The items are taken from the last to the first, since a power beyond the chains often follows from its neighbour's by
// one product or quotient. Results at or below `nothing` have too few digits left for that.
template <class T> bool whole_powers(const scal_run& run, T nothing) {
    struct {
        std::int64_t exponent = 1;
        T base{}, result{};
    } known;
    for (word i = run.count; i-- != 0;) {
        const T x = static_cast<const T*>(run.left)[run.left_repeats ? 0 : i];
        const T y = static_cast<const T*>(run.right)[run.right_repeats ? 0 : i];
        const std::int32_t n = exponent_of(y);
        T& r = static_cast<T*>(run.out)[i];
        if (n >= 0 && n <= longest_chain) {
            r = chain(x, n);
            continue;
        }
        if (n == INT32_MIN) {
            if (!rule::power::apply(x, y, run.mode, r)) return false;
            continue;
        }
        if (x == known.base && std::abs(n - known.exponent) <= 1) {
            r = known.result;
            if (n != known.exponent) r = n > known.exponent ? r * x : r / x;
        } else {
            r = square_and_multiply(x, std::abs(n));
            if (n < 0 && !is_finite(r)) return false;
            if (n < 0) r = chain(x, 0) / r;
        }
        if (!is_finite(r)) err_signal(err::domain);
        if (r > nothing) known = {n, x, r};
    }
    return true;
}

// Powers of 2 are written as exponents. False when one is not among the floats of full precision.
bool powers_of_two(double* out, const double* exponents, word count) {
    constexpr int bias = 1023, fraction_bits = 52;
    bool fit = true;
    for (word i = 0; i < count; ++i) {
        fit &= std::fabs(exponents[i]) < bias;
        out[i] = std::bit_cast<double>((word(std::int32_t(exponents[i])) + bias) << fraction_bits);
    }
    return fit;
}

} // namespace

bool darith_pow_int_f64_items(const scal_run& run) {
    constexpr double nothing = 1e-307;
    if (run.left_repeats && !run.right_repeats && *static_cast<const double*>(run.left) == 2 &&
        powers_of_two(static_cast<double*>(run.out), static_cast<const double*>(run.right), run.count))
        return true;
    const double exponent = *static_cast<const double*>(run.right);
    if (run.left_repeats || !run.right_repeats || exponent < 0 || exponent > longest_chain)
        return whole_powers(run, nothing);
    chain_loops[std::size_t(exponent)](static_cast<double*>(run.out), static_cast<const double*>(run.left), run.count);
    return true;
}

bool darith_pow_int_dec_items(const scal_run& run) { return whole_powers(run, dec_make(1, -6143)); }

double darith_pow_neg_base_f64(double x, double y) {
    constexpr double smallest_exponent = 0x1p-31, largest_numerator = 0x1p32, close = 1e-14, largest_denominator = 256;
    double size;
    rule::power::apply(-x, y, scal_mode{}, size);
    if (y == 0) return 1;
    if (std::fabs(y) < smallest_exponent) err_signal(err::domain);
    const double whole = std::floor(std::fabs(y)), rest = std::fabs(y) - whole;
    double p = 0, q = 1;
    while (std::fabs(rest - p / q) > close) {
        if (rest > p / q) {
            ++p;
        } else {
            --p;
            if (++q > largest_denominator) return -size;
        }
    }
    const double numerator = q * whole + p;
    if (std::fmod(q, 2) == 0 || numerator >= largest_numerator) err_signal(err::domain);
    return std::fmod(numerator, 2) == 0 ? size : -size;
}

decimal_value darith_pow_neg_base_dec(decimal_value x, decimal_value y) {
    const auto is_even = [](decimal_value n) { return dec_is_zero(dec_fmod(n, dec_make(2))); };
    const rule::decimal_fraction exponent = rule::rationalise(y, dec_make(1, -14));
    if (is_even(exponent.denominator)) err_signal(err::domain);
    decimal_value size;
    rule::power::apply(-x, y, scal_mode{}, size);
    return is_even(exponent.numerator) ? size : -size;
}

} // namespace zalvor
