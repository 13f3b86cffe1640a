#include "gui/events/event_pump.h"

#include "gui/docking/dock_focus.h"
#include "gui/events/activation.h"
#include "gui/events/session_events.h"
#include "gui/events/signalling.h"
#include "memory/heap/memory1.h"
#include "platform/windows/pump.h"
#include "runtime/clocks.h"
#include "runtime/waitwork.h"

#include <cfenv>

namespace zalvor {

namespace {

reply evt_dispatch_guarded(queued_message& taken) {
    std::feclearexcept(FE_ALL_EXCEPT); // the window system leaves some behind
    pock_run_deferred_calls();         // a window whose object has lost its namespace gets nothing more
    return ctl_dock_key_hook(taken) ? 0 : os_dispatch(taken);
}

} // namespace

void evt_process_next_message(double seconds) { rt_wait_for_work({}, seconds); }

// A socket that is always readable, or a timer that is always due, must not keep events from running.
void evt_pump_pending_messages() {
    constexpr double longest_ms = 2;
    const double start = rt_elapsed_ms();
    for (wait_answer next; (next = os_next_message({}, 0)).is == wait_answer::message;) {
        os_dispatcher(next.taken);
        if (rt_elapsed_ms() - start > longest_ms) return;
    }
}

void evt_pump_until(const std::function<bool()>& done) {
    while (!done()) {
        ws_meet_interrupt();
        evt_process_next_message();
    }
}

void evt_ws_event(ws_event event) {
    os_dispatcher = evt_dispatch_guarded;
    if (event == ws_event::after_line) ide_flush_pending_gui_updates();
    if (event != ws_event::cleared) return;
    gui_forget_pending_updates();
    evt_pending_change = 0;
    evt_pending_session_events.workspace_loaded = true;
}

} // namespace zalvor
