// Services that a session reaches by number: right argument in, answer in the result register.
#pragma once

#include "codes/action.h"

namespace zalvor {

action ws_scrub_free_memory(); // overwrites free memory, so that dumps show nothing that was released
action ws_swap_global_value(); // reads, and with a left argument replaces, a value that belongs to the workspace

} // namespace zalvor
