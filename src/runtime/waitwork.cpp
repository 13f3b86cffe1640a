/*
 * Puts the interpreter to sleep and wakes it, and runs a second thread that ticks. rt_sem_create
 * comes first: it makes the events on which the other functions rely and starts the ticker. The
 * ticker sleeps until an alarm is set or ticking is switched on, looks at both after each tick,
 * and goes back to sleep when neither is left. The alarm is shared under its guard; the ticking
 * flag is atomic.
 */
#include "runtime/waitwork.h"

#include "codes/ide_notices.h"
#include "platform/clr/clr.h"
#include "platform/process.h"
#include "platform/windows/pump.h"
#include "runtime/attention.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cstdlib>
#include <mutex>
#include <vector>

namespace zalvor {

namespace {

int request_event = -1, ticks_asked = -1;
std::atomic<bool> ticking = false;
const char* const given_tick = std::getenv("ZALVOR_TICK"); // debug setting: seconds; ticks then come unasked

struct {
    std::mutex guard;
    void (*ring)() = nullptr; // null: it isn't set
    std::int64_t due = 0;
} alarm;

// The alarm's function is called with the guard held, so it must not set or stop an alarm itself,
// and rt_stop_alarm waits until a ring under way is over.
bool await_alarm() { // false: nothing more is to come
    const std::lock_guard lock(alarm.guard);
    if (alarm.ring && os_steady_time() >= alarm.due) std::exchange(alarm.ring, nullptr)();
    return alarm.ring;
}

void tick_when_asked(int asked) {
    const double tick = given_tick ? std::atof(given_tick) : 0.005;
    for (;;) {
        os_wait_readable(std::array{asked});
        // Cleared before the flags are looked at: a request that comes later raises the event
        // again and isn't lost.
        os_event_clear(asked);
        for (os_wait_readable({}, tick); await_alarm() || ticking; os_wait_readable({}, tick))
            if (ticking) rt_attention.turn = true;
    }
}

// At the start, since the system may refuse it later, when windows and other threads need their turns.
void start_ticker() {
    constexpr std::uint64_t stack_bytes = 256 * 1024;
    ticks_asked = os_event_make();
    os_start_thread(stack_bytes, [asked = ticks_asked] { tick_when_asked(asked); });
    if (given_tick) rt_set_ticking(true);
}

} // namespace

bool rt_sem_create() {
    if (request_event < 0) request_event = os_event_make();
    if (ticks_asked < 0) start_ticker();
    return request_event >= 0 && os_interrupt_event() >= 0;
}

bool rt_sem_release_request() { return os_event_raise(request_event); }
bool rt_sem_release_interrupt() { return os_event_raise(os_interrupt_event()); }

int rt_wait_for_work(std::span<const int> descriptors, double seconds) {
    if (clr_is_hosted()) {
        clr_look_in();
        seconds = seconds < 0 ? clr_patience : std::min(seconds, clr_patience);
    }
    // The two own events stand in front, so a ready position of 3 means position 1 among the
    // caller's descriptors.
    std::vector<int> all{os_interrupt_event(), request_event};
    const int own = int(all.size());
    all.insert(all.end(), descriptors.begin(), descriptors.end());
    bool has_news = rt_put_off && rt_put_off(seconds != 0);
    if (ide_notices.raised != 0) has_news = true, ide_tell_notices();
    const int ready = os_wait_and_dispatch(all, has_news ? 0 : seconds); // a thread may have been woken
    if (ready >= own) return ready - own;
    if (ready >= 0) os_event_clear(all[ready]);
    return ready == 0 ? woken_by_signal : woken_otherwise;
}

double rt_delay_seconds(double seconds, const volatile bool& stop) {
    const std::int64_t start = os_steady_time();
    const auto passed = [&] { return static_cast<double>(os_steady_time() - start) / 1e7; };
    // What is left is reckoned from the start again. An interrupt that doesn't set stop ends one
    // wait, and the next goes on for the rest.
    for (double left = seconds; !stop && left > 0; left = seconds - passed())
        if (os_wait_readable(std::array{os_interrupt_event()}, left) == 0) os_event_clear(os_interrupt_event());
    return passed();
}

void rt_set_alarm(double seconds, void (*ring)()) {
    constexpr double units = 1e7;
    const std::lock_guard lock(alarm.guard);
    alarm.ring = ring;
    alarm.due = os_steady_time() + std::int64_t(seconds * units);
    os_event_raise(ticks_asked);
}

void rt_stop_alarm() {
    const std::lock_guard lock(alarm.guard);
    alarm.ring = nullptr;
}

void rt_set_ticking(bool on) {
    if (!on) return void(ticking = given_tick != nullptr);
    // Only the change from off to on has to wake the ticker.
    if (!ticking.exchange(true)) os_event_raise(ticks_asked);
}

} // namespace zalvor
