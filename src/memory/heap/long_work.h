// For loops that may take seconds without an allocation. The interpreter serves no window meanwhile; this keeps that of
// the session in sight.
#pragma once

#include "memory/heap/memory1.h"
#include "memory/interrupts.h"
#include "platform/windows/meanwhile.h"
#include "platform/windows/show_now.h"
#include "runtime/waitwork.h"

namespace zalvor {

inline void ws_work_on() { // it meets interrupts, too
    ws_meet_interrupt();
    if (rt_attention.turn) [[unlikely]]
        os_show_meanwhile();
}

// For what blocks, a foreign function or another program: the desktop shows first what has been made. The heap may
// move.
inline void ws_show_before_blocking() {
    const ws_in_passing meanwhile(in_passing::served);
    if (rt_put_off) rt_put_off(true);
    os_show_before_blocking();
}

} // namespace zalvor
