// Two simple numbers: the road of every interpreted loop. Whole numbers and floats are settled here, everything else
// goes to scal_dyadic.
#include "numeric/fphelp.h"
#include "scalar/results.h"
#include "scalar/rules.h"

#include "codes/err.h"

#include <cmath>
#include <cstdlib>

namespace zalvor {

namespace {

using enum element_type;

// A result that overflows to infinity, such as 1e308+1e308, is a domain error and must be caught
// before scal_narrow_double stores it.
inline void finite_result(double x) {
    if (std::isinf(x)) [[unlikely]]
        err_signal(err::domain);
    scal_narrow_double(x);
}

// whole and real answer false for what they leave to the general road. Whole numbers come from items of 32 bits at
// most, so sums and products can't overflow.
struct plus {
    static bool whole(std::int64_t a, std::int64_t b) {
        scal_narrow_int64(a + b);
        return true;
    }
    static bool real(double a, double b) {
        finite_result(a + b);
        return true;
    }
};
struct minus {
    static bool whole(std::int64_t a, std::int64_t b) {
        scal_narrow_int64(a - b);
        return true;
    }
    static bool real(double a, double b) {
        finite_result(a - b);
        return true;
    }
};
struct times {
    static bool whole(std::int64_t a, std::int64_t b) {
        scal_narrow_int64(a * b);
        return true;
    }
    static bool real(double a, double b) {
        finite_result(a * b);
        return true;
    }
};
struct divide {
    // If refuse_zero returns instead of signalling, false sends the pair on to scal_dyadic, which
    // then has the last word on the quotient.
    static bool no_quotient(double a, double b) {
        rule::quotient::refuse_zero(a, b);
        return false;
    }
    static bool whole(std::int64_t a, std::int64_t b) {
        // Zero has to be ruled out first, because % and / on whole numbers are undefined for a
        // divisor of 0.
        if (b == 0) return no_quotient(double(a), 0);
        // 6÷3 stays whole and gives 2, while 7÷2 leaves a remainder and goes on to real, which
        // gives 3.5.
        if (a % b == 0) {
            scal_narrow_int64(a / b);
            return true;
        }
        // single doesn't ask about decimal arithmetic before it calls whole, so the question is
        // put here: a binary quotient must not stand in for a decimal one.
        return !decimal_arithmetic() && real(double(a), double(b));
    }
    static bool real(double a, double b) {
        const double q = a / b;
        // This catches a divisor of 0 as well as an overflow such as 1e308÷1e¯10.
        if (!std::isfinite(q)) return no_quotient(a, b);
        scal_narrow_double(q);
        return true;
    }
};
struct maximum {
    static bool whole(std::int64_t a, std::int64_t b) {
        // The result is one of two items of at most 32 bits, so the cast loses nothing.
        scal_narrow_int32(std::int32_t(a > b ? a : b));
        return true;
    }
    static bool real(double a, double b) {
        scal_narrow_double(a > b ? a : b);
        return true;
    }
};
struct minimum {
    static bool whole(std::int64_t a, std::int64_t b) {
        scal_narrow_int32(std::int32_t(a < b ? a : b));
        return true;
    }
    static bool real(double a, double b) {
        scal_narrow_double(a < b ? a : b);
        return true;
    }
};
struct residue {
    static bool whole(std::int64_t a, std::int64_t b) {
        std::int64_t r;
        // Whole numbers need no tolerance, so a default scal_mode will do. The residue lies
        // between 0 and a, or is b when a is 0, and therefore fits 32 bits.
        rule::residue::apply(a, b, scal_mode{}, r);
        scal_narrow_int32(std::int32_t(r));
        return true;
    }
    static bool real(double a, double b) {
        double r;
        rule::residue::apply(a, b, scal_mode{.tolerance = quad_ct()}, r);
        scal_narrow_double(r);
        return true;
    }
};

// Squares, roots and powers that a float holds exactly; the rest has rules of its own.
struct power {
    static bool whole(std::int64_t a, std::int64_t b) {
        // Negative exponents give fractions. The upper bound also limits the loop to 52 rounds; an
        // exponent of 0 skips it and gives 1.
        if (b < 0 || b > 52) return false;
        std::int64_t r = 1;
        // Up to 2 to the 53rd a float holds each whole number exactly. 3*33 is 5559060566555523
        // and passes, but 3*34 exceeds the limit and is left to the general road. The overflow
        // test comes first, so abs sees only true products.
        while (b-- > 0)
            if (__builtin_mul_overflow(r, a, &r) || std::abs(r) > std::int64_t(1) << 53) return false;
        scal_narrow_int64(r);
        return true;
    }
    static bool real(double a, double b) {
        if (b == 2) {
            finite_result(a * a);
            return true;
        }
        // Written as !(a >= 0), the test turns away NaN along with negative numbers, whose roots
        // are not real.
        if (b != 0.5 || !(a >= 0)) return false;
        scal_narrow_double(std::sqrt(a));
        return true;
    }
};

// The tolerance is relative to the larger magnitude: with ⎕CT at 1e¯14, 1 and 1+1e¯15 are equal.
// Testing a == b first settles identical items without reading ⎕CT.
inline bool tolerantly_equal(double a, double b) {
    return a == b || std::fabs(a - b) <= quad_ct() * std::max(std::fabs(a), std::fabs(b));
}
template <class Relation> struct comparison {
    static bool whole(std::int64_t a, std::int64_t b) {
        scal_result_bool(Relation::exact(a, b));
        return true;
    }
    static bool real(double a, double b) {
        // Numbers that differ but are tolerantly equal are answered as if both were 0, so
        // 1<1+1e¯15 gives 0 and ≤ gives 1. All other pairs get the exact relation.
        scal_result_bool(a == b || !tolerantly_equal(a, b) ? Relation::exact(a, b) : Relation::exact(0, 0));
        return true;
    }
};
struct less {
    template <class T> static bool exact(T a, T b) { return a < b; }
};
struct less_equal {
    template <class T> static bool exact(T a, T b) { return a <= b; }
};
struct equal {
    template <class T> static bool exact(T a, T b) { return a == b; }
};
struct greater_equal {
    template <class T> static bool exact(T a, T b) { return a >= b; }
};
struct greater {
    template <class T> static bool exact(T a, T b) { return a > b; }
};
struct not_equal {
    template <class T> static bool exact(T a, T b) { return a != b; }
};

// Logic on 0 and 1 only; other numbers have divisors and multiples in common.
template <unsigned Truth> struct logic {
    static bool whole(std::int64_t a, std::int64_t b) {
        // Any bit above the lowest, in either number, means an item other than 0 or 1; this
        // includes negative numbers.
        if ((a | b) & ~1) return false;
        // The pair picks its bit from the top, in the order of scal_truth_table. For 1∨0 the shift
        // is 3-2=1, and 0b0111>>1 ends in 1.
        scal_result_bool(Truth >> (3 - (a << 1 | b)) & 1);
        return true;
    }
    static bool real(double, double) { return false; }
};

// Tries the short road and falls back on scal_dyadic. The rules answer false before they store a
// result, so the general road starts from untouched registers.
template <class Op> inline action single(unsigned token) {
    const held left = reg.left.value, right = reg.right.value;
    if (is_simple_scalar(left) && is_simple_scalar(right) && reg.axis.empty()) [[likely]] {
        std::int64_t a, b;
        const bool left_whole = scal_whole_item(left.get(), a), right_whole = scal_whole_item(right.get(), b);
        // Two whole numbers that Op::whole turns down go straight to scal_dyadic; they are not
        // tried again as floats here.
        if (left_whole && right_whole) {
            if (Op::whole(a, b)) return action::act_none;
        } else if ((left_whole || left->element() == float64) && (right_whole || right->element() == float64) &&
                   !decimal_arithmetic()) {
            // A whole number beside a float is widened, which is exact for items of 32 bits.
            const double x = left_whole ? double(a) : scalar_item<double>(left.get());
            const double y = right_whole ? double(b) : scalar_item<double>(right.get());
            if (Op::real(x, y)) return action::act_none;
        }
    }
    return scal_dyadic(token);
}

} // namespace

// The rule and the token in each handler must belong to the same function, since the token takes
// over for whatever the rule leaves.
action scal_single_plus() { return single<plus>(token::plus); }
action scal_single_minus() { return single<minus>(token::minus); }
action scal_single_times() { return single<times>(token::times); }
action scal_single_divide() { return single<divide>(token::divide); }
action scal_single_max() { return single<maximum>(token::ceiling); }
action scal_single_min() { return single<minimum>(token::floor); }
action scal_single_residue() { return single<residue>(token::stile); }
// The template arguments of the four logical functions are their entries in scal_truth_table and
// have to stay in step with it.
action scal_single_or() { return single<logic<0b0111>>(token::or_); }
action scal_single_and() { return single<logic<0b0001>>(token::and_); }
action scal_single_nor() { return single<logic<0b1000>>(token::nor); }
action scal_single_nand() { return single<logic<0b1110>>(token::nand); }
action scal_single_less() { return single<comparison<less>>(token::less); }
action scal_single_less_equal() { return single<comparison<less_equal>>(token::less_equal); }
action scal_single_equal() { return single<comparison<equal>>(token::equal); }
action scal_single_greater_equal() { return single<comparison<greater_equal>>(token::greater_equal); }
action scal_single_greater() { return single<comparison<greater>>(token::greater); }
action scal_single_not_equal() { return single<comparison<not_equal>>(token::not_equal); }

action scal_power() { return single<power>(token::power); }
// Logarithms, binomials and circle functions have no short road, even for two simple numbers.
action scal_log() { return scal_dyadic(token::log); }
action scal_binomial() { return scal_dyadic(token::factorial); }
action scal_circle() { return scal_dyadic(token::circle); }

} // namespace zalvor
