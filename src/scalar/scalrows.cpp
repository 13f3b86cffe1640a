#include "scalar/scalrows.h"

#include "codes/err.h"
#include "kernels/kern_table.h"
#include "memory/values/number_types.h"
#include "numeric/fphelp.h"
#include "scalar/powers.h"
#include "scalar/rules.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace zalvor {

namespace {

using enum element_type;
using after = scal_row::after;

template <element_type E> struct item_type;
template <> struct item_type<boolean> {
    using type = bool;
};
template <> struct item_type<int8> {
    using type = std::int8_t;
};
template <> struct item_type<int16> {
    using type = std::int16_t;
};
template <> struct item_type<int32> {
    using type = std::int32_t;
};
template <> struct item_type<float64> {
    using type = double;
};
template <> struct item_type<wchar32> {
    using type = char32_t;
};
template <> struct item_type<cmpx> {
    using type = complex_value;
};
template <> struct item_type<decf_bid> {
    using type = decimal_value;
};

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

bool float_powers(const scal_run& run) {
    if (run.right_repeats && !run.left_repeats && *static_cast<const double*>(run.right) == 0.5 &&
        kernels::kern_table.sqrt[kernel_row(float64)](run.out, run.left, run.count))
        return true;
    return run_items<rule::power, float64, float64>(run);
}

// To one base, whose own logarithm is needed once.
bool float_logarithms(const scal_run& run) {
    const double base = *static_cast<const double*>(run.left);
    if (!run.left_repeats || run.right_repeats || base <= 0 || base == 1)
        return run_items<rule::logarithm, float64, float64>(run);
    const double divisor = std::log(base);
    const double* const x = static_cast<const double*>(run.right);
    double* const out = static_cast<double*>(run.out);
    for (word i = 0; i < run.count; ++i) {
        if (x[i] <= 0 || x[i] == 1) {
            if (!rule::logarithm::apply(base, x[i], run.mode, out[i])) return false;
        } else {
            out[i] = std::log(x[i]) / divisor;
        }
    }
    return true;
}
template <element_type Real>
constexpr scal_row logarithms[] = {
    {Real == float64 ? float_logarithms : run_items<rule::logarithm, Real, Real>, Real, Real, after::nothing},
    row<rule::logarithm, cmpx>(after::squeeze),
};

template <element_type Real>
constexpr scal_row powers[] = {
    {Real == float64 ? darith_pow_int_f64_items : darith_pow_int_dec_items, Real, Real, after::squeeze, true},
    {Real == float64 ? float_powers : run_items<rule::power, Real, Real>, Real, Real, after::squeeze},
    row<rule::power, cmpx>(after::squeeze),
};
template <element_type Real>
constexpr scal_row powers_of_pi_times[] = {
    row<rule::power_of_pi_times, Real>(after::squeeze),
    row<rule::power_of_pi_times, cmpx>(after::squeeze),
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
    repeats single = run.left_repeats ? repeats::left : repeats::right;
    if (run.left_repeats == run.right_repeats) single = repeats::none;
    const auto kernel = kernels::kern_table.residue[kernel_row(T)];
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
    case scal_exp_pi: return powers_of_pi_times<Real>;
    case token::log: return logarithms<Real>;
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

void scal_check_exceptions(const scal_row& row) {
    if (row.finish != after::nothing && (scal_take_fp_exceptions() | dec_take_errors())) err_signal(err::domain);
}

const scal_row* scal_find_row(unsigned code, element_type left, element_type right, bool decimal) {
    const unsigned widest = std::max(info_of(left).order, info_of(right).order);
    const auto rows = decimal ? rows_of<decf_bid>(code) : rows_of<float64>(code);
    if (code == token::power && right < float64 && left != cmpx) return &rows[0];
    for (const scal_row& row : rows.subspan(code == token::power))
        if (info_of(row.argument).order >= widest) return &row;
    return &rows.back(); // the conversion of the arguments will tell what is wrong
}

} // namespace zalvor
