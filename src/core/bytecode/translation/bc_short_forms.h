// Most statements of a loop reckon with single whole numbers in names that have cells of their own. Before the
// instructions of such a step stands a short form of them: one instruction that does the same, if the values allow it.
#pragma once

#include "core/bytecode/bc_program.h"

namespace zalvor {

// For the routine whose instructions are the program's last. Answers where each of them stands afterwards. If a short
// form now stands before it, that is the answer: jumps have to meet the short form first.
std::vector<std::uint32_t> bc_add_short_forms(bc_program& program, const bc_routine& routine);

} // namespace zalvor
