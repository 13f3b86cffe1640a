// The monitor of the interpreter itself: how often each primitive was applied to which kinds of arguments, and for how
// long. It is on while a file is named, and writes its report there as comma-separated values when it is switched.
#pragma once

#include "codes/event.h"

#include <cstdint>
#include <string>

namespace zalvor {

extern bool aplmon_active;

std::string sysfn_aplmon_set_file(const std::string& path); // empty: off. Answers the file that has been written
void sysfn_aplmon_ws_event(ws_event event);

// Around the application of the function register to the argument registers. Of nested ones only the innermost counts.
using aplmon_level = std::uint64_t;
aplmon_level sysfn_aplmon_begin();
void sysfn_aplmon_end(aplmon_level level);

} // namespace zalvor
