// Operators: the derived functions they make, the table of their handlers, the frames in which they wait for an operand
// that runs APL code.
#pragma once

#include "core/code.h"
#include "core/exec.h"
#include "spaces/stack.h"

#include <array>

namespace zalvor {

// start applies the derived function in reg.function; resume goes on after an operand that ran in the executor: the
// operator's frame is on top of the stack and the operand's answer in reg.result.
struct op_table_row {
    handler start, resume;
};
constexpr unsigned op_first_token = 56, op_last_token = 98;
extern const std::array<op_table_row, op_last_token - op_first_token + 1> op_table;

struct op_frame : slots_frame { // class 5, entry type: the operator's token
    held cell;                  // 5  the derived function
    held result;                // 6  under construction
    held right;                 // 7
    held left;                  // 8
};

code_cell* op_new_code_cell(held code); // takes over the code's reference; one reference for the caller
void op_push_frame(unsigned token, unsigned words, unsigned slots); // moves function and arguments into the frame
action op_finish_collect();
action op_apply_derived(held code);
action op_dispatch_derived();

} // namespace zalvor
