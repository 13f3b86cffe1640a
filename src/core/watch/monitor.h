// ⎕MONITOR: how often the marked lines of a function ran, and for how long.
#pragma once

#include "spaces/stack.h"

namespace zalvor {

held si_new_monitor_data(word lines); // counters of so many lines, all zero

enum class monitored { line, call };
void si_monitor_start(context_frame* call, monitored what);
void si_monitor_count(context_frame* call, monitored what); // what si_monitor_stop does if the clock runs
inline void si_monitor_stop(context_frame* call, monitored what) {
    if (call->monitor[what == monitored::line] != 0) [[unlikely]]
        si_monitor_count(call, what);
}

// In a saved workspace the running clocks of calls count from the moment of the save.
enum class monitor_clocks { from_now, of_this_process };
void si_monitor_convert(monitor_clocks to);

} // namespace zalvor
