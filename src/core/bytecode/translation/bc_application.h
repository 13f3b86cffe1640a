// Writes the bytecode that applies a function to arguments in cells: one instruction for a+b, several for {⍵}¨a. The
// arguments are used up, like the function's parts.
#pragma once

#include "core/bytecode/translation/bc_writer.h"

namespace zalvor {

// The answer's cell. No left argument: x is not present.
bc_list_item bc_write_application(bc_writer& w, const bc_form& f, const bc_list_item& x, const bc_list_item& y,
                                  bc_wanted wanted);

// Where one instruction does it: that one has its right argument already.
bc_list_item bc_finish_application(bc_writer& w, bc_instruction in, bc_list_item x);

// Functions as values.
void bc_write_closure(bc_writer& w, bc_form& f); // of braces; others stay as they are
bc_operand bc_write_function(bc_writer& w, const bc_form& f);
void bc_drop_parts(bc_writer& w, const bc_form& f);

} // namespace zalvor
