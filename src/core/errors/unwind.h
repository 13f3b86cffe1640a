// What the search for traps, the record of an error and the leaving of levels know in common.
#pragma once

#include "spaces/stack.h"

namespace zalvor {

// Errors are numbered from 1 and interrupts from 1001; a trap for 0 or 1000 takes the whole group.
constexpr std::uint32_t numbers_in_group = 1000;
constexpr bool err_is_plain(std::uint32_t number) { return number < numbers_in_group; }

// In the type word of a suspended level: only for the time of a trap's expression.
constexpr word suspended_by_session = word(1) << 17;

bool si_is_users_function(si_frame* f); // an error shows in it, even when a built-in function called it

bool si_has_suspended(); // a function, since this was last asked

void cmd_run_shutdown(); // all that ends the session, but for ending the process

} // namespace zalvor
