#include "dotnet/bridge/net_interrupts.h"

#include "core/threads/sync.h"
#include "dotnet/bridge/net_call.h"
#include "memory/heap/memory1.h"
#include "platform/clr/clr.h"
#include "platform/process.h"

#include <array>

namespace zalvor {

namespace {

bool must_end() { return ws_interrupt_pending && ws_interrupts_armed; }

// Whoever runs in APL, or is about to return there, gets time to meet the interrupt.
void watch() {
    constexpr double patience = 0.1;
    for (;;) {
        os_wait_readable(std::array{os_interrupt_event()});
        const bool was_there = must_end();
        os_wait_readable({}, patience);
        if (!was_there || !must_end()) continue;
        clr_end(0);
        if (net_interpreter_is_away()) sync_refuse_requests(); // that call may wait for them before it ends
    }
}

} // namespace

void net_watch_interrupts() {
    constexpr std::uint64_t stack_bytes = 1 << 20;
    if (!clr_is_hosted()) os_start_thread(stack_bytes, watch);
}

} // namespace zalvor
