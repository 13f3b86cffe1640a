/*
 * Holds, for each dyadic scalar function, a constant table of rows from narrow to wide argument
 * types, and the loops that those rows run. A lookup picks the table by function code and by
 * binary or decimal arithmetic, then the first row wide enough for both operands. The plain loop
 * applies a rule item by item; other loops let a vector kernel do a stretch and turn to the rule
 * for what the kernel declines or doubts. Floating-point exceptions are state shared by all of
 * this: they pile up while a row runs and are judged afterwards by the row's `finish`.
 */
#include "scalar/scalrows.h"

#include "codes/err.h"
#include "kernels/kern_table.h"
#include "memory/values/number_types.h"
#include "numeric/elementary.h"
#include "numeric/fphelp.h"
#include "scalar/rules.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <span>

namespace zalvor {

namespace {

using enum element_type;
using kernels::kern_table;
using after = scal_row::after;

// The C++ type of one item in memory. Booleans are packed as bits, so `bool` serves here only as
// the type of a result; no row takes boolean arguments.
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
    // A step of 0 keeps the pointer on the single item of a repeated side.
    const word left_step = !run.left_repeats, right_step = !run.right_repeats;
    for (word i = 0; i < run.count; ++i, left += left_step, right += right_step) {
        // The rule writes to a local, so the arguments stay whole until the result is stored, even
        // where `out` is one of them.
        R r;
        // The items before this one are already written when false is answered; the next row has
        // to compute the stretch anew.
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

const double* floats_of(const void* items) { return static_cast<const double*>(items); }

// Equal flags give `none`, also when both sides repeat; the kernel then sees two arrays of equal
// length, which fits a count of 1.
kernels::repeats repeated_side(const scal_run& run) {
    using kernels::repeats;
    if (run.left_repeats == run.right_repeats) return repeats::none;
    return run.left_repeats ? repeats::left : repeats::right;
}

// A kernel that leaves something to the rule must not have written over its arguments.
bool is_in_place(const scal_run& run) { return run.out == run.left || run.out == run.right; }

bool float_powers(const scal_run& run) {
    // The test for in-place comes first, so that the kernel doesn't even start: if it answers
    // false, the rule recomputes the whole stretch from the arguments.
    const bool done = !is_in_place(run) && kern_table.power(static_cast<double*>(run.out), floats_of(run.left),
                                                            floats_of(run.right), run.count, repeated_side(run));
    // A false from the rule itself goes to the caller, who moves on to the complex row.
    return done || run_items<rule::power, float64, float64>(run);
}

bool float_logarithms(const scal_run& run) {
    const bool done =
        !is_in_place(run) && kern_table.logarithm_to_base(static_cast<double*>(run.out), floats_of(run.left),
                                                          floats_of(run.right), run.count, repeated_side(run));
    return done || run_items<rule::logarithm, float64, float64>(run);
}
template <element_type Real>
constexpr scal_row logarithms[] = {
    {Real == float64 ? float_logarithms : run_items<rule::logarithm, Real, Real>, Real, Real, after::nothing},
    row<rule::logarithm, cmpx>(after::squeeze),
};

// Only binary floats have a kernel, so decimals get the plain loop. The finish `narrow` brings
// whole powers back into a small type.
template <element_type Real>
constexpr scal_row powers[] = {
    {Real == float64 ? float_powers : run_items<rule::power, Real, Real>, Real, Real, after::narrow},
    row<rule::power, cmpx>(after::squeeze),
};
template <element_type Real> // ⍺*○⍵ as one function, so that (*1)*○0J1 is exactly ¯1
constexpr scal_row powers_of_pi_times[] = {
    row<rule::power_of_pi_times, Real>(after::squeeze),
    row<rule::power_of_pi_times, cmpx>(after::squeeze),
};
template <class Rule, element_type Real>
constexpr scal_row elementary[] = {
    row<Rule, Real>(),
    row<Rule, cmpx>(after::squeeze),
};

bool float_circles(const scal_run& run) {
    // The left item chooses the function, so one kernel can serve the stretch only if that item
    // repeats. It is read before any check: a run needs at least one left item.
    const auto kernel = scal_circle_kernel(*floats_of(run.left));
    if (!kernel || !run.left_repeats || run.right_repeats || is_in_place(run))
        return run_items<rule::circle, float64, float64>(run);
    // Unlike powers, a false from this kernel isn't retried with the real rule; it leads straight
    // to the complex row.
    return kernel(static_cast<double*>(run.out), floats_of(run.right), run.count);
}
template <element_type Real>
constexpr scal_row circles[] = {
    {Real == float64 ? float_circles : run_items<rule::circle, Real, Real>, Real, Real, after::nothing},
    row<rule::circle, cmpx>(after::squeeze),
};

// ---- Complex numbers ----

constexpr word few_complex = 4; // fewer are not worth a vector register

bool complex_products(const scal_run& run) {
    if (run.count < few_complex) return run_items<rule::product, cmpx, cmpx>(run);
    // This kernel has no answer to give: it completes every item, so nothing is left for the rule
    // and no test for in-place is needed.
    kern_table.complex_product(static_cast<double*>(run.out), floats_of(run.left), floats_of(run.right), run.count,
                               repeated_side(run));
    return true;
}

// The kernel computes 64 items at a time, and answers a word with a bit for each that it is in doubt about. The rule
// computes those.
template <class Rule, class Kernel, class Store> bool by_words(const scal_run& run, Kernel kernel, Store store) {
    // One doubt bit for each item of a word. As 64 is a multiple of 8, each block of packed
    // boolean results also starts on a whole byte.
    constexpr word together = 64;
    const auto* left = static_cast<const complex_value*>(run.left);
    const auto* right = static_cast<const complex_value*>(run.right);
    unsigned raised = 0;
    for (word start = 0; start < run.count; start += together) {
        // A count of 150 gives blocks of 64, 64 and 22.
        const word n = std::min(together, run.count - start);
        word doubts = kernel(floats_of(left), floats_of(right), start, n);
        if (doubts != 0) scal_take_fp_exceptions(); // they come of what is in doubt
        // Clears the lowest bit each time: doubts of binary 10100 visit item 2, then item 4.
        for (; doubts != 0; doubts &= doubts - 1) {
            const word i = word(std::countr_zero(doubts));
            // Bits come in ascending order, so the first one behind a short last block ends the
            // search.
            if (i >= n) break;
            typename Rule::answer r;
            if (!Rule::apply(left[run.left_repeats ? 0 : i], right[run.right_repeats ? 0 : i], run.mode, r))
                return false;
            // Replaces what the kernel has written for this item.
            store(start + i, r);
        }
        // Taken after each block and kept aside; otherwise the next block with doubts would throw
        // away exceptions that belong to this one.
        raised |= scal_take_fp_exceptions();
        if (!run.left_repeats) left += n;
        if (!run.right_repeats) right += n;
    }
    // Raised again, so that the check after the row finds them.
    scal_raise_fp_exceptions(raised);
    return true;
}
struct complex_quotient : rule::quotient {
    using answer = complex_value;
};
bool complex_quotients(const scal_run& run) {
    // In place, the kernel would overwrite the arguments that the rule still needs for items in
    // doubt.
    if (run.count < few_complex || is_in_place(run)) return run_items<rule::quotient, cmpx, cmpx>(run);
    const auto out = static_cast<complex_value*>(run.out);
    const auto divide = [&](const double* x, const double* y, word start, word n) {
        return kern_table.complex_quotient(&out[start].re, x, y, n, repeated_side(run));
    };
    return by_words<complex_quotient>(run, divide, [out](word i, complex_value r) { out[i] = r; });
}
template <class Rule> struct complex_comparison : Rule {
    using answer = bool;
};
template <class Rule> bool complex_comparisons(const scal_run& run) {
    if (run.count < few_complex) return run_items<Rule, cmpx, boolean>(run);
    const auto out = static_cast<std::uint8_t*>(run.out);
    // The kernel only knows equality; for `not_equal` all its bits are inverted.
    constexpr word flip = std::is_same_v<Rule, rule::not_equal> ? ~word(0) : 0;
    const auto compare = [&](const double* x, const double* y, word start, word n) {
        word doubts;
        const word bits = flip ^ kern_table.complex_equal(x, y, n, repeated_side(run), run.mode.tolerance, doubts);
        // Whole bytes are copied: 22 items take 3 bytes, and a block starting at item 64 goes to
        // byte 8.
        std::memcpy(out + start / 8, &bits, (n + 7) / 8);
        return doubts;
    };
    return by_words<complex_comparison<Rule>>(run, compare, [out](word i, bool r) { set_bit_at(out, i, r); });
}

template <class Rule, element_type Real>
constexpr scal_row arithmetic[] = {
    row<Rule, Real>(after::refuse_exceptions),
    row<Rule, cmpx>(after::refuse_exceptions),
};
template <element_type Real>
constexpr scal_row products[] = {
    row<rule::product, Real>(after::refuse_exceptions),
    {complex_products, cmpx, cmpx, after::refuse_exceptions},
};
// There is no complex row, so complex arguments get this one too, and their conversion fails if
// they aren't real.
template <class Rule, element_type Real> constexpr scal_row extremes[] = {row<Rule, Real>()};
// The int32 row can store only whole quotients; 7÷2 is 3.5, which only the next row can hold.
template <element_type Real>
constexpr scal_row quotients[] = {
    row<rule::quotient, int32>(),
    row<rule::quotient, Real>(after::refuse_exceptions),
    {complex_quotients, cmpx, cmpx, after::refuse_exceptions},
};
template <element_type T> bool residues_by_kernel(const scal_run& run) {
    const auto kernel = kern_table.residue[kernel_row(T)];
    // False means DOMAIN ERROR here, not that a wider row should try.
    if (!kernel(run.out, run.left, run.right, run.count, repeated_side(run), run.mode.tolerance))
        err_signal(err::domain);
    return true;
}
template <element_type T> constexpr scal_row residue_row = {residues_by_kernel<T>, T, T, after::nothing};

// A residue lies between 0 and the left argument, or is the right one if the left is 0, so it fits
// the type of the arguments and narrow rows suffice.
template <element_type Real>
constexpr scal_row residues[] = {
    residue_row<int8>,
    residue_row<int16>,
    residue_row<int32>,
    Real == float64 ? residue_row<float64> : row<rule::residue, Real>(after::refuse_exceptions),
    row<rule::residue, cmpx>(after::refuse_exceptions),
};
// The least common multiple of 100000 and 99999 is 9999900000, too large for int32, so the wider
// row has to follow.
template <class Rule, element_type Real>
constexpr scal_row divisors[] = {
    row<Rule, int32>(),
    row<Rule, Real>(after::refuse_exceptions),
    row<Rule, cmpx>(after::refuse_exceptions),
};
template <class Rule, element_type Real> constexpr scal_row orders[] = {row<Rule, Real, boolean>()};
// The character row stands last, so it is also the one chosen when no row is wide enough.
template <class Rule, element_type Real>
constexpr scal_row equalities[] = {
    row<Rule, Real, boolean>(),
    {complex_comparisons<Rule>, cmpx, boolean, after::nothing},
    row<Rule, wchar32, boolean>(),
};

// The tables have static storage, so pointers to their rows stay valid after the span is gone.
template <element_type Real> std::span<const scal_row> rows_of(unsigned code) {
    switch (code) {
    case token::plus: return arithmetic<rule::sum, Real>;
    case token::minus: return arithmetic<rule::difference, Real>;
    case token::times: return products<Real>;
    case token::divide: return quotients<Real>;
    case token::ceiling: return extremes<rule::larger, Real>;
    case token::floor: return extremes<rule::smaller, Real>;
    case token::power: return powers<Real>;
    case scal_exp_pi: return powers_of_pi_times<Real>;
    case token::log: return logarithms<Real>;
    case token::factorial: return elementary<rule::binomial, Real>;
    case token::circle: return circles<Real>;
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
    // The single | takes both kinds of exceptions; with || a decimal error could stay behind and
    // be blamed on a later function. For a finish of `nothing` none are taken.
    if (row.finish != after::nothing && (scal_take_fp_exceptions() | dec_take_errors())) err_signal(err::domain);
}

const scal_row* scal_find_row(unsigned code, element_type left, element_type right, bool decimal) {
    const unsigned widest = std::max(info_of(left).order, info_of(right).order);
    const auto rows = decimal ? rows_of<decf_bid>(code) : rows_of<float64>(code);
    for (const scal_row& row : rows)
        if (info_of(row.argument).order >= widest) return &row;
    return &rows.back(); // the conversion of the arguments will tell what is wrong
}

} // namespace zalvor
