#include "session/interrupt.h"

#include "memory/heap/memory1.h"
#include "platform/clr/clr.h"
#include "platform/process.h"
#include "platform/terminal.h"
#include "runtime/syserror.h"
#include "runtime/waitwork.h"
#include "session/io.h"

namespace zalvor {

volatile unsigned rt_interrupts = 0;

namespace {

void interrupt(int) { rt_interrupt(); }

// The session ends at its next prompt; whoever asks twice doesn't want to wait for that.
void terminate(int signal) {
    if (io.exit_requested) {
        os_terminal_restore();
        os_end_process(128 + signal);
    }
    rt_ask_for_end();
}

} // namespace

void rt_interrupt() {
    rt_interrupts = rt_interrupts + 1;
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
    os_event_clear(os_interrupt_event());
}

} // namespace zalvor
