// The state indicator level by level: a level is a call of a defined or direct function.
#pragma once

#include "spaces/space.h"

#include <string>
#include <vector>

namespace zalvor {

held si_function_of(si_frame* frame);                 // the function that runs in a level's frame; not counted
const symtab_entry* si_function_entry(held function); // null: it has no name

space_record* si_home_space(held function); // where the function belongs

struct si_level {
    si_frame* frame; // good until the next allocation
    unsigned line;
    bool suspended;
};
std::vector<si_level> si_levels(); // innermost first

// System names.
action si_quad_si();
action si_quad_xsi();
action si_quad_lc();
action si_quad_nsi();
action si_quad_rsi();
action si_quad_stack();
action si_quad_state();

void si_list(bool with_names, unsigned count = ~0u); // )SI, )SINL

} // namespace zalvor
