#include "com/link/held_interrupts.h"

#include "memory/heap/memory1.h"
#include "platform/process.h"
#include "session/interrupt.h"

#include <array>
#include <atomic>

namespace zalvor {

namespace {

std::atomic<bool> are_held = false;
std::atomic<unsigned> waiting = 0; // the number of the one that waits; 0: none does
int came = -1;

void let_go() {
    if (waiting.exchange(0) != 0) rt_stop_running_code();
}

bool hold_interrupt() { // in signal handlers, too
    static std::atomic<unsigned> latest = 0;
    if (!are_held || waiting.exchange(0) != 0) return false; // whoever insists doesn't want to wait
    waiting = ++latest;
    os_event_raise(came);
    if (!are_held) let_go(); // the call has ended just now
    return true;
}

void watch_them() {
    constexpr double patience = 0.3; // seconds
    for (;;) {
        os_wait_readable(std::array{came});
        os_event_clear(came);
        unsigned one = waiting;
        os_wait_readable({}, patience);
        if (one != 0 && waiting.compare_exchange_strong(one, 0)) rt_stop_running_code();
    }
}

bool start_watching() {
    constexpr std::uint64_t stack_bytes = 256 * 1024;
    came = os_event_make();
    if (came < 0 || !os_start_thread(stack_bytes, watch_them)) return false;
    rt_hold_interrupt = hold_interrupt;
    return true;
}

} // namespace

bool link_hold_interrupts(bool on) {
    const auto can_be_held = [] {
        static const bool is_watched = start_watching();
        return is_watched;
    };
    const bool before = are_held.exchange(on && can_be_held());
    if (!on) let_go();
    return before;
}

void link_hold_pending_interrupt() {
    if (!hold_interrupt()) return;
    ws_interrupt_pending = false;
}

} // namespace zalvor
