// Where a call stands in its lines, and how one that has stopped goes on from there.
#pragma once

#include "spaces/stack.h"

namespace zalvor {

line_place ctrl_place_of(code_pocket* code, word token);  // of a token, by its offset
line_place ctrl_place_of_call(const context_frame* call); // of the one that runs

// A call that had stopped goes on at its line, which may begin with an :ElseIf or the like: whether that clause was
// chosen, or else the one above ends there. A call that goes on where it was is in the clause as before. From elsewhere
// a jump leads to the condition, but not from the clause above, of which lines are left out.
bool ctrl_resumes_in_clause();

// The line's first token to run, if it is an :Else or a clause_end; 0: no clause begins there.
word ctrl_clause_of_line(code_pocket* code, unsigned line);

} // namespace zalvor
