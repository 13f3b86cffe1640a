#include "session/interrupt.h"

#include "core/threads/focus.h"
#include "memory/heap/memory1.h"
#include "memory/interrupts.h"
#include "platform/clr/clr.h"
#include "platform/process.h"
#include "platform/terminal.h"
#include "runtime/syserror.h"
#include "runtime/waitwork.h"
#include "session/io.h"

#include <atomic>

namespace zalvor {

volatile unsigned rt_interrupts = 0;

namespace {

void interrupt(int) { rt_interrupt(); }

// As after a crash: what it needs may be under way just now, so it has only so much time.
[[noreturn]] void end_at_once(int signal) {
    constexpr unsigned patience = 5; // seconds
    static int code;
    code = 128 + signal;
    os_terminal_restore();
    if (rt_keep_texts) {
        os_alarm(patience, [] { os_end_process(code); });
        rt_keep_texts();
    }
    os_end_process(code);
}

// The session ends at its next prompt; whoever asks once more doesn't want to wait for that. But when a user logs out,
// the terminal, the desktop and the system all ask, one right after the other.
void terminate(int signal) {
    constexpr std::int64_t one_request = 50'000'000; // 5 seconds
    static std::atomic<std::int64_t> first_asked = 0;
    const std::int64_t now = os_steady_time();
    if (!io.exit_requested || first_asked == 0) {
        first_asked = now;
    } else if (now - first_asked > one_request) {
        end_at_once(signal);
    }
    if (!io.exit_requested) rt_ask_for_end();
}

} // namespace

void rt_interrupt() {
    constexpr std::int64_t soon = 10'000'000; // one second
    static std::atomic<std::int64_t> latest = -soon;
    const std::int64_t now = os_steady_time();
    thr_user_insists = now - latest.exchange(now) < soon;
    rt_interrupts = rt_interrupts + 1;
    if (!io.exit_requested && rt_hold_interrupt && rt_hold_interrupt()) return;
    rt_stop_running_code();
}

void rt_stop_running_code() {
    ws_interrupt_pending = true;
    rt_sem_release_interrupt();
}

void rt_ask_for_end() {
    io.exit_requested = true;
    rt_interrupt();
}

void rt_catch_signals() {
    if (!clr_is_hosted()) os_catch_signals({interrupt, terminate, fatal_exception});
}

void rt_signals_reset() {
    ws_interrupt_pending = false;
    ws_interrupt_arrived();
    os_event_clear(os_interrupt_event());
}

// Redirected input ends at the first line that fails, unless the switch -q is there. An interrupt between two of its
// lines is kept, and ends it, too.
void rt_line_was_read() {
    if (!io.quit_on_input_error || !io_input_redirected()) rt_signals_reset();
}

void rt_forget_interrupts(unsigned seen) {
    rt_signals_reset();
    if (rt_interrupts != seen) rt_stop_running_code();
}

} // namespace zalvor
