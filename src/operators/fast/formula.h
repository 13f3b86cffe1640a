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

// Applies the function to all corresponding items of reg.left and reg.right at once, or to those of reg.right alone; an
// argument may be a single item. The answer is in reg.result. False, with nothing done: it has to be called for each,
// since it does other things, might fail or is watched, for example.
bool op_apply_formula(held function, unsigned rank, const word* shape); // the result's shape

} // namespace zalvor
