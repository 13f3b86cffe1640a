// Functions that an instruction of the bytecode executor applies: made of the form in which they are written, and
// judged by what they may do.
#pragma once

#include "core/bytecode/bc_program.h"

namespace zalvor {

held bc_make_function(const bc_form& form, const bc_value* window); // with operands from the cells of the running call

bool bc_is_pure(held function); // it runs no APL code and has no effect
// It looks at its arguments and the settings only. `function` is what sysfn_function_code answers.
bool bc_is_pure_system_function(unsigned function);

} // namespace zalvor
