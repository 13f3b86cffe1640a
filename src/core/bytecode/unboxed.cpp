/*
 * Computes scalar functions on numbers held directly in cells. Two whole numbers go to integer
 * arithmetic, other pairs to doubles, and an answer of none leaves the case to somebody else. That
 * happens where tolerance could decide the result, on division by zero and for functions not
 * listed here.
 */
#include "core/bytecode/unboxed.h"

namespace zalvor {

namespace {

constexpr double beyond_tolerance = 1e-9; // more than ⎕CT can be

bc_value of_reals(unsigned function, double x, double y) {
    switch (function) {
    case token::plus: return bc_real(x + y);
    case token::minus: return bc_real(x - y);
    case token::times: return bc_real(x * y);
    case token::divide: return y == 0 ? bc_none : bc_real(x / y);
    case token::ceiling: return bc_real(std::max(x, y));
    case token::floor: return bc_real(std::min(x, y));
    default: break;
    }
    // 1 and 1.0000000001 differ by less than the bound, so no comparison is made; equal numbers
    // are never doubtful.
    const bool doubtful = x != y && std::abs(x - y) <= beyond_tolerance * std::max(std::abs(x), std::abs(y));
    return doubtful ? bc_none : bc_compare(function, x, y);
}

bool is_nearly_whole(double y) { return std::abs(y - std::round(y)) <= beyond_tolerance * std::max(1.0, std::abs(y)); }

} // namespace

pocket* bc_new_scalar() {
    // A spare still has its count of 1 from bc_drop, so only a fresh block needs it set.
    if (pocket* const spare = bc_spare_scalar()) return spare;
    pocket* const p = ws_alloc(bc_scalar_words);
    p->count = 1;
    return p;
}

bc_value bc_dyadic_scalar(unsigned function, bc_value x, bc_value y) {
    return bc_both_whole(x, y) ? bc_of_wholes(function, x.integer(), y.integer())
                               : of_reals(function, x.real(), y.real());
}

bc_value bc_monadic_scalar(unsigned function, bc_value y) {
    const double real = y.real();
    switch (function) {
    case token::plus: return y;
    case token::minus: return bc_real(-real);
    case token::stile: return bc_real(std::abs(real));
    case token::times: return bc_value::whole((real > 0) - (real < 0));
    case token::divide: return real == 0 ? bc_none : bc_real(1 / real);
    case token::ceiling:
    case token::floor:
        if (y.is_whole()) return y;
        // Rounding 2.9999999999 down could give 2 or 3, depending on the tolerance.
        if (is_nearly_whole(real)) return bc_none;
        return bc_real(function == token::floor ? std::floor(real) : std::ceil(real));
    case token::tilde: return y.is_truth() ? bc_value::whole(!y.integer()) : bc_none;
    default: return bc_none;
    }
}

} // namespace zalvor
