// What a clear workspace holds before any APL code runs.
#pragma once

#include "memory/regs.h"

namespace zalvor {

void ws_init_workspace();
void ws_clear_workspace();
held ws_constant(unsigned position);   // of the constants list, one reference for the caller

namespace constant {
enum : unsigned {
    zero, one, empty_numeric, empty_text, vector_0, vector_1, vector_2, blank, empty_reference, enclosed_empty_text,
    enclosed_empty_numeric, minus_one, product, alphabet, digits, count,
};
} // namespace constant

} // namespace zalvor
