// The values that every workspace shares: small integers, common constants and the entries of ⎕ names.
#pragma once

#include "memory/regs.h"

namespace zalvor {

void ws_init_heap_constants();       // begins a workspace: its heap, these constants and the entries of ⎕ names
held ws_constant(unsigned position); // of the constants list, one reference for the caller
void ws_build_small_ints(std::int32_t low, std::int32_t high);
held ws_make_sysvar_name(unsigned code);

// Stored bytecode has these numbers, so a new constant goes to the end. new_constant (upkeep/constants.cpp) makes it.
namespace constant {
enum : unsigned {
    zero,
    one,
    empty_numeric,
    empty_text,
    vector_0,
    vector_1,
    vector_2,
    blank,
    empty_reference,
    enclosed_empty_text,
    enclosed_empty_numeric,
    minus_one,
    product, // the program's name, for ⎕DMX.Vendor
    alphabet,
    digits,
    count,
};
} // namespace constant

} // namespace zalvor
