// The display of values: one engine for results in the session, ⍕, ⎕FMT, traces and messages.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

#include <string>

namespace zalvor {

enum class disp_mode {
    format = 0,  // ⍕: text of the value's rank
    matrix = 1,  // ⎕FMT: a matrix, control characters carried out
    session = 2, // lines of the session, folded at ⎕PW
    trace = 3,   // the same
    bare = 4,    // ⍞←: no line end after the last row
};

// Shows the value in reg.right, which stays as it is. The first two modes leave the text in reg.result.
void disp_format_array(disp_mode mode);

action disp_monadic_format(); // handler of monadic ⍕

} // namespace zalvor
