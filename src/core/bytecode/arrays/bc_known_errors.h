// Errors that programs expect and trap: places outside an array, characters in place of numbers, shapes that don't
// match, a division by zero. A throw would take most of their time. So before an instruction goes the general way,
// which throws, it asks here, and declines if this knows the error already. The executor then asks again, and passes
// the error on without a throw.
#pragma once

#include "codes/err.h"
#include "core/bytecode/bc_machine.h"

#include <optional>

namespace zalvor {

std::optional<apl_error> bc_known_error(const bc_instruction* in); // of the call on top

} // namespace zalvor
