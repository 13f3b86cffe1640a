#include "core/threads/interrupt_watch.h"

#include "core/doors/away.h"
#include "core/threads/sync.h"
#include "memory/heap/memory1.h"
#include "platform/clr/clr.h"
#include "platform/process.h"

#include <array>

namespace zalvor {

namespace {

bool must_end() { return ws_interrupt_pending && ws_interrupts_armed; }

// Whoever runs in APL, or is about to return there, gets time to meet the interrupt.
void watch() {
    constexpr double patience = 0.1, pause = 0.001;
    constexpr int refusals = 100; // their threads may ask again and again
    for (;;) {
        os_wait_readable(std::array{os_interrupt_event()});
        const bool was_there = must_end();
        os_wait_readable({}, patience);
        if (!was_there || !must_end()) continue;
        if (sync_end_dotnet_call) sync_end_dotnet_call();
        for (int i = 0; i < refusals && exec_is_away && must_end(); ++i) {
            sync_refuse_requests();
            os_wait_readable({}, pause);
        }
    }
}

} // namespace

void sync_watch_interrupts() {
    constexpr std::uint64_t stack_bytes = 1 << 20;
    // A program of .NET that has started us deals with signals itself.
    static const bool watches = !clr_is_hosted() && os_start_thread(stack_bytes, watch);
    static_cast<void>(watches);
}

} // namespace zalvor
