// Scalar functions: they apply item by item, a single item meets every item of the other argument, and nested arguments
// are gone through level by level.
//
// Two simple numbers take the shortest road (scalarscalar.cpp). scal_dyadic and scal_monadic take everything else apart
// until simple arrays meet; these go to the vector kernels, or through the rows of scalrows.h, which say in which type
// a function computes.
#pragma once

#include "codes/action.h"
#include "codes/err.h"
#include "codes/token_codes.h"
#include "memory/values/acc.h"

namespace zalvor {

// Handlers of the dyadic forms.
action scal_single_plus();
action scal_single_minus();
action scal_single_times();
action scal_single_divide();
action scal_single_max();
action scal_single_min();
action scal_single_residue();
action scal_single_or();
action scal_single_and();
action scal_single_nor();
action scal_single_nand();
action scal_single_less();
action scal_single_less_equal();
action scal_single_equal();
action scal_single_greater_equal();
action scal_single_greater();
action scal_single_not_equal();
action scal_power();
action scal_log();
action scal_binomial();
action scal_circle();

// The general road, by token code: arguments in reg.left and reg.right, axes in reg.axis. Token 0 is the function that
// answers 0 for every pair of items: it makes prototypes. The code scal_exp_pi gives ⍺*○⍵.
constexpr unsigned scal_zero = 0;
action scal_dyadic(unsigned token);
inline bool scal_is_dyadic(unsigned token) { // + through ≠ without ~
    return (token >= token::plus && token <= token::circle) || (token >= token::or_ && token <= token::not_equal);
}

// Two arrays conform if either has a single item, or their shapes are the same. Otherwise this is what is wrong.
bool scal_conform(const pocket* left, const pocket* right);
apl_error scal_mismatch(const pocket* left, const pocket* right);

// What a function makes of 0 and 1: bit 3 f(0,0), 2 f(0,1), 1 f(1,0), 0 f(1,1). 0 if the results need not be booleans.
constexpr unsigned scal_truth_table(unsigned function) {
    switch (function) {
    case token::times:
    case token::floor:
    case token::and_: return 0b0001;
    case token::ceiling:
    case token::or_: return 0b0111;
    case token::power:
    case token::greater_equal: return 0b1011;
    case token::stile:
    case token::less: return 0b0100;
    case token::factorial:
    case token::less_equal: return 0b1101;
    case token::nor: return 0b1000;
    case token::nand: return 0b1110;
    case token::equal: return 0b1001;
    case token::greater: return 0b0010;
    case token::not_equal: return 0b0110;
    default: return 0;
    }
}

// Handlers of the monadic forms.
action scal_monadic_conjugate();
action scal_monadic_negate();
action scal_monadic_direction();
action scal_monadic_reciprocal();
action scal_monadic_ceiling();
action scal_monadic_floor();
action scal_monadic_exp();
action scal_monadic_log();
action scal_monadic_magnitude();
action scal_monadic_factorial();
action scal_monadic_pi_times();
action scal_monadic_not();
action scal_monadic_roll();

// The general road: the argument in reg.right. The code is the token of a primitive, or one of these.
constexpr unsigned scal_exp_pi = 13;                                                // *○⍵
constexpr unsigned scal_round_half = 15;                                            // ⌊0.5+⍵
constexpr unsigned scal_upper_case = 16, scal_lower_case = 17, scal_fold_case = 18; // of the characters in any array
constexpr unsigned scal_upper_text = 19, scal_lower_text = 20;                      // of arrays of characters alone
constexpr bool scal_maps_case(unsigned code) { return code >= scal_upper_case && code <= scal_lower_text; }
action scal_monadic(unsigned code);
inline bool scal_is_monadic(unsigned token) {
    return (token >= token::plus && token <= token::circle) || token == token::tilde;
}

// What the system variables in force say about arithmetic, read once for each application.
struct scal_mode {
    bool decimal = false;                  // ⎕FR
    bool division_by_zero_is_zero = false; // ⎕DIV
    double tolerance = 0;                  // ⎕CT, or ⎕DCT as a float
    decimal_value decimal_tolerance{};     // ⎕DCT
};
scal_mode scal_mode_in_force();

} // namespace zalvor
