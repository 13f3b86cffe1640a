#include "scalar/scalrows.h"

#include "codes/err.h"
#include "kernels/kern_table.h"
#include "numeric/fphelp.h"
#include "scalar/rules.h"

#include <algorithm>
#include <cstdlib>
#include <span>

namespace zalvor {

namespace {

using enum element_type;
using after = scal_row::after;

template <element_type E> struct item_type;
template <> struct item_type<boolean> { using type = bool; };
template <> struct item_type<int8> { using type = std::int8_t; };
template <> struct item_type<int16> { using type = std::int16_t; };
template <> struct item_type<int32> { using type = std::int32_t; };
template <> struct item_type<float64> { using type = double; };
template <> struct item_type<wchar32> { using type = char32_t; };
template <> struct item_type<cmpx> { using type = complex_value; };
template <> struct item_type<decf_bid> { using type = decimal_value; };

template <class T> T convert_number(double x) {
    if constexpr (std::is_same_v<T, double>)
        return x;
    else
        return dec_from_double(x);
}

template <class Rule, element_type Argument, element_type Result> bool run_items(const scal_run& run) {
    using A = typename item_type<Argument>::type;
    using R = typename item_type<Result>::type;
    const A* left = static_cast<const A*>(run.left);
    const A* right = static_cast<const A*>(run.right);
    const word left_step = !run.left_repeats, right_step = !run.right_repeats;
    for (word i = 0; i < run.count; ++i, left += left_step, right += right_step) {
        R r;
        if (!Rule::apply(*left, *right, run.mode, r)) return false;
        if constexpr (Result == boolean)
            set_bit_at(static_cast<std::uint8_t*>(run.out), i, r);
        else
            static_cast<R*>(run.out)[i] = r;
    }
    return true;
}

template <class Rule, element_type Argument, element_type Result = Argument>
constexpr scal_row row(after finish = after::nothing) {
    return {run_items<Rule, Argument, Result>, Argument, Result, finish};
}

// Whole exponents: products instead of the general power. The items are taken from the last to the first, since a power
// beyond the sixteenth often follows from its neighbour's by one product or quotient.
template <class T> T small_power(T x, int n) {
    const T x2 = x * x, x3 = x2 * x, x4 = x2 * x2, x5 = x3 * x2;
    const T half = n < 6     ? x
                   : n < 8   ? x3
                   : n < 10  ? x4
                   : n < 12  ? x5
                   : n < 14  ? x2 * x4
                   : n == 14 ? x3 * (x3 * x)
                             : x4 * x4;
    switch (n) {
    case 1: return x;
    case 2: return x2;
    case 3: return x3;
    case 4: return x4;
    case 5: return x5;
    case 15: return x5 * x5 * x5;
    default: return n % 2 ? half * x * half : half * half;
    }
}
bool raised_exceptions(double& r) { return scal_raised_fp_exceptions(r); }
bool raised_exceptions(decimal_value&) { return dec_take_errors(); }
std::int32_t exponent_of(double x) { return std::int32_t(x); }
std::int32_t exponent_of(decimal_value x) { return std::int32_t(dec_to_int64(x)); }

template <element_type Real> bool whole_powers(const scal_run& run) {
    using T = typename item_type<Real>::type;
    const T one = convert_number<T>(1),
            nothing = std::is_same_v<T, double> ? convert_number<T>(1e-307) : convert_number<T>(0);
    std::int32_t known_exponent = 1;
    T known_base = convert_number<T>(0), known = known_base;
    for (word i = run.count; i-- != 0;) {
        const T x = static_cast<const T*>(run.left)[run.left_repeats ? 0 : i];
        const std::int32_t n = exponent_of(static_cast<const T*>(run.right)[run.right_repeats ? 0 : i]);
        T& r = static_cast<T*>(run.out)[i];
        if (n >= 0 && n <= 16) {
            r = n == 0 ? one : small_power(x, n);
            continue;
        }
        if (n == INT32_MIN) {
            if (!rule::power::apply(x, convert_number<T>(n), run.mode, r)) return false;
            continue;
        }
        if (x == known_base && n == known_exponent) {
            r = known;
            continue;
        }
        if (x == known_base && n == known_exponent + 1)
            r = known * x;
        else if (x == known_base && n == known_exponent - 1)
            r = known / x;
        else {
            r = one;
            T square = x;
            for (std::uint32_t k = std::abs(n); k != 0; k >>= 1) {
                if (k & 1) r = r * square;
                if (k > 1) square = square * square;
            }
            if (n < 0) {
                if (raised_exceptions(r)) return false; // the general power may still know the answer
                r = one / r;
            }
        }
        if (raised_exceptions(r)) err_signal(err::domain);
        if (r > nothing) {
            known_exponent = n;
            known_base = x;
            known = r;
        }
    }
    return true;
}

template <element_type Real>
constexpr scal_row powers[] = {
    {whole_powers<Real>, Real, Real, after::squeeze},
    row<rule::power, Real>(after::squeeze),
    row<rule::power, cmpx>(after::squeeze),
};
template <class Rule, element_type Real>
constexpr scal_row elementary[] = {
    row<Rule, Real>(),
    row<Rule, cmpx>(after::squeeze),
};

template <class Rule, element_type Real>
constexpr scal_row arithmetic[] = {
    row<Rule, Real>(after::refuse_exceptions),
    row<Rule, cmpx>(after::refuse_exceptions),
};
template <class Rule, element_type Real> constexpr scal_row extremes[] = {row<Rule, Real>()};
template <element_type Real>
constexpr scal_row quotients[] = {
    row<rule::quotient, int32>(),
    row<rule::quotient, Real>(after::refuse_exceptions),
    row<rule::quotient, cmpx>(after::refuse_exceptions),
};
template <element_type T> bool residues_by_kernel(const scal_run& run) {
    using kernels::repeats;
    const repeats single = run.left_repeats == run.right_repeats ? repeats::none
                           : run.left_repeats                    ? repeats::left
                                                                 : repeats::right;
    const auto kernel = kernels::kern_table.residue[unsigned(T) - 2];
    if (!kernel(run.out, run.left, run.right, run.count, single, run.mode.tolerance)) err_signal(err::domain);
    return true;
}
template <element_type T> constexpr scal_row residue_row = {residues_by_kernel<T>, T, T, after::nothing};

template <element_type Real>
constexpr scal_row residues[] = {
    residue_row<int8>,
    residue_row<int16>,
    residue_row<int32>,
    Real == float64 ? residue_row<float64> : row<rule::residue, Real>(after::refuse_exceptions),
    row<rule::residue, cmpx>(after::refuse_exceptions),
};
template <class Rule, element_type Real>
constexpr scal_row divisors[] = {
    row<Rule, int32>(),
    row<Rule, Real>(after::refuse_exceptions),
    row<Rule, cmpx>(after::refuse_exceptions),
};
template <class Rule, element_type Real> constexpr scal_row orders[] = {row<Rule, Real, boolean>()};
template <class Rule, element_type Real>
constexpr scal_row equalities[] = {
    row<Rule, Real, boolean>(),
    row<Rule, cmpx, boolean>(),
    row<Rule, wchar32, boolean>(),
};

template <element_type Real> std::span<const scal_row> rows_of(unsigned code) {
    switch (code) {
    case token::plus: return arithmetic<rule::sum, Real>;
    case token::minus: return arithmetic<rule::difference, Real>;
    case token::times: return arithmetic<rule::product, Real>;
    case token::divide: return quotients<Real>;
    case token::ceiling: return extremes<rule::larger, Real>;
    case token::floor: return extremes<rule::smaller, Real>;
    case token::power: return powers<Real>;
    case token::log: return elementary<rule::logarithm, Real>;
    case token::factorial: return elementary<rule::binomial, Real>;
    case token::circle: return elementary<rule::circle, Real>;
    case token::stile: return residues<Real>;
    case token::or_: return divisors<rule::gcd, Real>;
    case token::and_: return divisors<rule::lcm, Real>;
    case token::less: return orders<rule::less, Real>;
    case token::less_equal: return orders<rule::less_equal, Real>;
    case token::equal: return equalities<rule::equal, Real>;
    case token::greater_equal: return orders<rule::greater_equal, Real>;
    case token::greater: return orders<rule::greater, Real>;
    case token::not_equal: return equalities<rule::not_equal, Real>;
    default: err_signal(err::nonce);
    }
}

} // namespace

const scal_row* scal_find_row(unsigned code, element_type left, element_type right, bool decimal) {
    const unsigned widest = std::max(info_of(left).order, info_of(right).order);
    const auto rows = decimal ? rows_of<decf_bid>(code) : rows_of<float64>(code);
    if (code == token::power && right < float64 && left != cmpx) return &rows[0];
    for (const scal_row& row : rows.subspan(code == token::power))
        if (info_of(row.argument).order >= widest) return &row;
    return &rows.back(); // the conversion of the arguments will tell what is wrong
}

} // namespace zalvor
