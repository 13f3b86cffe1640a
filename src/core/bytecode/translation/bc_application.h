// Writes the bytecode that applies a function to arguments in cells: one instruction for a+b, several for {⍵}¨a. The
// arguments are used up, like the function's parts.
#pragma once

#include "core/bytecode/translation/bc_writer.h"

namespace zalvor {

// Answers the cell of the result. Without a left argument, x.operand isn't present().
bc_list_item bc_write_application(bc_writer& w, const bc_form& f, const bc_list_item& x, const bc_list_item& y,
                                  bc_wanted wanted);

// Where a single instruction does it all: gives it the left argument x, writes it and answers the cell of its result.
// It must have its function and its right argument already.
bc_list_item bc_finish_application(bc_writer& w, bc_instruction in, bc_list_item x);

// Functions as values.
void bc_write_closure(bc_writer& w, bc_form& f); // {…} becomes a cell with its closure; other forms stay as they are
bc_operand bc_write_function(bc_writer& w, const bc_form& f); // the cell with the whole function, such as f∘g
void bc_drop_parts(bc_writer& w, const bc_form& f);           // lets go of the values in its cells

} // namespace zalvor
