/*
 * Turns the system's 100 ns counts into milliseconds since a first call or into seconds, and
 * measures how finely a timer moves by reading it in pairs until the time is up.
 */
#include "runtime/clocks.h"

#include "platform/process.h"

namespace zalvor {

// The clocks of platform/process.h count in units of 100 ns.

double rt_elapsed_ms() {
    // Set by the first call, which therefore returns about 0.
    static const std::int64_t start = os_steady_time();
    return static_cast<double>(os_steady_time() - start) / 1e4;
}

double rt_thread_cpu_ms() {
    static const std::int64_t start = os_thread_time();
    return static_cast<double>(os_thread_time() - start) / 1e4;
}

double rt_timer_seconds(timer_kind kind) {
    switch (kind) {
    case timer_kind::system_clock: return static_cast<double>(os_system_time()) / 1e7;
    case timer_kind::counter:
    case timer_kind::best_elapsed: return static_cast<double>(os_steady_time()) / 1e7;
    case timer_kind::thread_time:
    case timer_kind::best_cpu: return static_cast<double>(os_thread_time()) / 1e7;
    case timer_kind::none: break;
    }
    // A constant, so two readings differ by 0 and rt_timer_resolution returns nothing.
    return 1;
}

std::optional<timer_precision> rt_timer_resolution(timer_kind kind, double milliseconds) {
    constexpr int backward_limit = 1024;
    const double end = rt_elapsed_ms() + milliseconds;
    double pairs = 0, sum = 0, smallest = -1;
    int backward = 0;
    bool equal_readings = false;
    while (rt_elapsed_ms() < end && backward < backward_limit)
        for (int round = 0; round < 100 && backward < backward_limit; ++round) {
            const double first = rt_timer_seconds(kind), step = rt_timer_seconds(kind) - first;
            ++pairs;
            if (step == 0)
                equal_readings = true;
            else if (step < 0) {
                ++backward;
                // A step backwards doesn't use up a round; 1024 of them in all give the timer up.
                --round;
            } else {
                sum += step;
                if (smallest < 0 || step < smallest) smallest = step;
            }
        }
    if (backward == backward_limit || smallest < 0) return {};
    // Equal readings mean that the clock ticks more slowly than it is read, so the mean step is
    // taken. With ticks of 4 ms read every 1 µs, the mean is about 1 µs and the smallest step 4
    // ms; being over ten times the mean, that is the tick.
    const double resolution = equal_readings ? sum / pairs : smallest;
    return timer_precision{resolution, equal_readings && smallest > 10 * resolution ? smallest : 0};
}

} // namespace zalvor
