#include "session/time_limit.h"

#include "memory/heap/memory1.h"
#include "platform/process.h"
#include "session/interrupt.h"

#include <chrono>
#include <condition_variable>
#include <mutex>

namespace zalvor {

struct time_limit::clock {
    std::mutex guard;
    std::condition_variable stopped;
    bool work_is_done = false, has_interrupted = false;
    const unsigned users_interrupts = rt_interrupts; // so far: a later one is for the line that runs
};

time_limit::time_limit(double seconds) : clock_(std::make_shared<clock>()) {
    constexpr std::uint64_t stack_bytes = 256 * 1024;
    os_start_thread(stack_bytes, [clock = clock_, seconds] {
        std::unique_lock lock(clock->guard);
        if (clock->stopped.wait_for(lock, std::chrono::duration<double>(seconds), [&] { return clock->work_is_done; }))
            return;
        clock->has_interrupted = true;
        ws_interrupt_pending = true;
    });
}

time_limit::~time_limit() {
    const std::lock_guard lock(clock_->guard);
    clock_->work_is_done = true;
    if (clock_->has_interrupted) rt_forget_interrupts(clock_->users_interrupts);
    clock_->stopped.notify_all();
}

} // namespace zalvor
