// The display of values: one engine for results in the session, ⍕, ⎕FMT, traces and messages.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"

#include <string>
#include <string_view>

namespace zalvor {

enum class disp_mode {
    format = 0,  // ⍕: text of the value's rank
    matrix = 1,  // ⎕FMT: a matrix, control characters carried out
    session = 2, // lines of the session, folded at ⎕PW
    trace = 3,   // the same, for lines that ⎕TRACE has marked
    bare = 4,    // ⍞←: no line end after the last row
};

// Shows the value in reg.right, which stays as it is. The first two modes leave the text in reg.result.
void disp_format_array(disp_mode mode);

action disp_monadic_format(); // handler of monadic ⍕

// A program may show the session's results and traced lines itself. It is asked before each. False: it doesn't.
struct session_output {
    const slot& value;
    std::u16string_view traced = {}; // the function and the line, as in f[2]; empty: it is a result
    std::int64_t line = 0;
};
inline bool (*disp_shown_by_program)(const session_output& output) = nullptr;

} // namespace zalvor
