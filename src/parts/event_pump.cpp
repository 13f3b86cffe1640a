#include "parts/event_pump.h"

#include "codes/err.h"
#include "core/exec.h"
#include "memory/heap/memory1.h"
#include "memory/interrupts.h"
#include "memory/object_table.h"
#include "parts/character_keys.h"
#include "platform/windows/drawing/canvas.h"
#include "platform/windows/pump.h"
#include "runtime/clocks.h"
#include "runtime/waitwork.h"
#include "session/interrupt.h"
#include "session/io.h"

#include <cfenv>

namespace zalvor {

namespace {

std::vector<message_filter>& filters = *new std::vector<message_filter>{evt_type_chosen_character};

// An interrupt leaves out what it meets of a picture. The window is painted again once the line has ended.
class picture_stays_whole {
    const window_id window_;
    const bool was_interrupted_ = ws_interrupt_pending;

  public:
    explicit picture_stays_whole(window_id window) : window_(window) {}
    ~picture_stays_whole() {
        if (ws_interrupt_pending && !was_interrupted_ && exec.running) os_invalidate(window_);
    }
};

reply evt_dispatch_guarded(queued_message& taken) {
    std::feclearexcept(FE_ALL_EXCEPT); // the window system leaves some behind
    pock_run_deferred_calls();         // a window whose object has lost its namespace gets nothing more
    for (std::size_t i = filters.size(); i-- > 0;)
        if (filters[i](taken)) return 0;
    const ws_in_passing meanwhile(in_passing::served);
    const picture_stays_whole even_then(taken.to);
    return os_dispatch(taken);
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

void evt_pump_until(const std::function<bool()>& done, double seconds) {
    while (!done()) {
        ws_meet_interrupt();
        if (io.exit_requested && !rt_user_is_asked) err_signal(exec.running ? err::interrupt : err::silent_reset);
        evt_process_next_message(seconds);
    }
}

void evt_add_message_filter(message_filter filter) { filters.push_back(filter); }
void evt_start_pump() { os_dispatcher = evt_dispatch_guarded; }

} // namespace zalvor
