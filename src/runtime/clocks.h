// Milliseconds since start-up, and the interchangeable timers of the profiler.
#pragma once

#include <optional>

namespace zalvor {

double rt_elapsed_ms(); // the first call is the start
double rt_thread_cpu_ms();

enum class timer_kind { system_clock = 2, counter = 3, thread_time = 4, none = 8, best_cpu = 9, best_elapsed = 10 };
double rt_timer_seconds(timer_kind kind); // `none` stands still

// In seconds: `resolution` is what lies between one reading and the next. A clock that stands still between its ticks,
// of 4 ms for example, has those as `tick`; others have 0 there.
struct timer_precision {
    double resolution, tick;
};
// Tries the timer out for so long. Nothing: it doesn't move.
std::optional<timer_precision> rt_timer_resolution(timer_kind kind, double milliseconds);

} // namespace zalvor
