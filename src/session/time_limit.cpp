/*
 * Sets an alarm that raises an interrupt, and notes that it went off, so that the destructor
 * restores the interrupts only then.
 */
#include "session/time_limit.h"

#include "memory/heap/memory1.h"
#include "runtime/waitwork.h"
#include "session/interrupt.h"

#include <atomic>

namespace zalvor {

namespace {

std::atomic<bool> is_over = false;

} // namespace

time_limit::time_limit(double seconds) : users_interrupts_(rt_interrupts) {
    // Shared by all limits, so it must be reset before the alarm is set.
    is_over = false;
    rt_set_alarm(seconds, [] {
        is_over = true;
        ws_interrupt_pending = true;
    });
}

time_limit::~time_limit() {
    rt_stop_alarm();
    if (is_over) rt_forget_interrupts(users_interrupts_);
}

} // namespace zalvor
