/*
 * Fixed answers: every function counts as watched, and a stored step always returns false.
 */
#pragma once
#include "core/bytecode/bc_machine.h"
namespace zalvor {
constexpr word bc_first_entry = 1;
inline bool bc_is_watched(const function_object*) { return true; }
inline bool bc_stored_step(const bc_instruction*, const bc_activation*) { return false; }
} // namespace zalvor
