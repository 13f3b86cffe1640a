// Direct functions that only reckon with single numbers, such as {2×⍵+1} or {⍺⌈⍵}: what they do to each item they do to
// whole arrays as well.
#pragma once

#include "codes/token_codes.h"
#include "memory/regs.h"

namespace zalvor {

// Their functions: none of them looks at anything but the two numbers.
constexpr bool op_reckons(unsigned function) {
    return (function >= token::plus && function <= token::floor) || function == token::stile ||
           (function >= token::less && function <= token::not_equal);
}

// The function meets corresponding items of the arguments, one of which may be a single item. False: it is another one,
// might fail, or somebody watches its calls.
bool op_apply_formula(held function, unsigned rank, const word* shape); // the result's shape

} // namespace zalvor
