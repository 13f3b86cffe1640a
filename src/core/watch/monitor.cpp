/*
 * Keeps the running clocks of monitored calls and lines in their context frames, and adds what
 * they measured to a matrix of counters that belongs to the function. Starting stores the present
 * time in the frame. Counting subtracts that from a later reading, clears the processor start and
 * adds the difference to the row of the marked line. A processor start of 0 means that no clock
 * runs, and the conversion for a save, which walks down the stack, keeps to that.
 */
#include "core/watch/monitor.h"

#include "runtime/clocks.h"

#include <algorithm>
#include <cmath>

namespace zalvor {

namespace {

struct counters {
    std::int32_t runs, cpu, elapsed, reserved;
}; // milliseconds

// Started at, in whole milliseconds: the processor time of the call and of the line, then what has passed for both.
struct start_times {
    word &cpu, &elapsed;
};
start_times times_of(context_frame* call, monitored what) {
    // For the line i is 1, so its processor start is monitor[1] and its elapsed start monitor[3];
    // the call has 0 and 2.
    const unsigned i = what == monitored::line;
    return {call->monitor[i], call->monitor[2 + i]};
}

word now(double milliseconds) { return word(std::llround(milliseconds)) + 1; } // never 0: that is "not started"

} // namespace

held si_new_monitor_data(word lines) {
    constexpr word columns = sizeof(counters) / sizeof(std::int32_t);
    pocket* const data = pock_new_matrix(element_type::int32, lines, columns);
    std::fill_n(data->data<std::int32_t>(), lines * columns, 0);
    data->type |= type_flag::keep_type;
    return data;
}

void si_monitor_start(context_frame* call, monitored what) {
    const start_times started = times_of(call, what);
    started.cpu = now(rt_thread_cpu_ms());
    started.elapsed = now(rt_elapsed_ms());
}

void si_monitor_convert(monitor_clocks to) {
    // An elapsed start of 100 saved at 150 becomes -50. Loaded when the new clock shows 20 it is
    // -30, so the 50 already spent still count and the time between does not.
    const word sign = to == monitor_clocks::from_now ? -1 : 1;
    const word cpu = now(rt_thread_cpu_ms()), elapsed = now(rt_elapsed_ms());
    for (si_frame* f = si_top(); f; f = f->below())
        for (const monitored what : {monitored::call, monitored::line}) {
            if (f->frame_class() != frame_kind::context) break;
            const start_times started = times_of(static_cast<context_frame*>(f), what);
            if (started.cpu == 0) continue;
            // A difference below 0 wraps around, and does no harm. 0 becomes 1, for it means "not started".
            started.cpu = std::max<word>(started.cpu + sign * cpu, 1);
            started.elapsed += sign * elapsed;
        }
}

void si_monitor_count(context_frame* call, monitored what) {
    const start_times started = times_of(call, what);
    // The 1 that now() adds is in both readings and cancels out. The start is cleared even if the
    // test below then drops the measurement.
    const word cpu = now(rt_thread_cpu_ms()) - std::exchange(started.cpu, 0),
               elapsed = now(rt_elapsed_ms()) - started.elapsed;
    const auto function = call->function.as<function_object>();
    const code_pocket::line* const lines = function->lines()->lines();
    const unsigned line = what == monitored::line ? unsigned(call->line) : 0;
    const auto is_marked = [](code_pocket::line l) { return l.bits & code_pocket::line::monitor; };
    if (function->monitor.empty() || line >= function->lines()->line_count() || !is_marked(lines[line])) return;
    counters& c = function->monitor->data<counters>()[std::count_if(lines, lines + line, is_marked)];
    ++c.runs;
    c.cpu += std::int32_t(cpu);
    c.elapsed += std::int32_t(elapsed);
}

} // namespace zalvor
