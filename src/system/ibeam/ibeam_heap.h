// Services that a session reaches by number: right argument in, answer in the result register.
#pragma once

#include "codes/action.h"

namespace zalvor {

action ws_scrub_free_memory(); // overwrites free memory, so that dumps show nothing that was released
// Reads, and with a left argument replaces, a value that belongs to the workspace. The right one is any whole number.
action ws_swap_global_value();

} // namespace zalvor
